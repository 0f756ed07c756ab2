#include "tools/crop/CropTool.h"

#include "canvas/KXImageView.h"
#include "canvas/cursors.h"
#include "commands/notifications.h"
#include "crop/PSRect.h"
#include "document/KXDocument.h"
#include "tools/ToolKind.h"
#include "tools/crop/KXCropModeViewController.h"

#include <QPainter>

CropTool::CropTool(const Canvas& canvas)
    : m_canvas(canvas)
    , m_settings(*canvas.document->appState()->settings<KXCropModeSettings>())
    , m_formerFrame(canvas.view.cropDescription())
{
    m_canvas.view.setShowsWholePhotograph(true);
    m_settings.cropDescription = m_formerFrame;
    m_observers.add(KXCropDescParamDidChangeNotification, &m_settings, [this] {
        m_canvas.view.setCropDescription(*m_settings.cropDescription);
        m_canvas.view.updateTool();
    });
    m_observers.add(kKXCropResetNotification, m_canvas.document->appState(), [this] {
        setFrame(HWNCropDescription::descriptionForImageSize(m_canvas.view.photographSize()));
    });
}

CropTool::~CropTool()
{
    m_settings.cropDescription.reset();
    m_canvas.view.setShowsWholePhotograph(false);
}

void CropTool::finish(bool apply)
{
    const HWNCropDescription frame = *m_settings.cropDescription;
    if (!apply)
        setFrame(m_formerFrame);
    else if (frame != m_formerFrame)
        m_canvas.document->imageProcessor()->setCropDescription(frame); // the canvas cuts it
}

void CropTool::setFrame(const HWNCropDescription& frame)
{
    m_settings.cropDescription = frame;
    postNotificationName(KXCropDescParamDidChangeNotification, &m_settings);
}

// ---- mouse

std::optional<CropTool::Side> CropTool::sideAt(QPointF point) const
{
    constexpr double reach = 20; // points to both sides of an edge
    const QTransform fromFrame = m_canvas.view.transformFromCrop();
    const double pixels = reach / std::sqrt(std::abs(fromFrame.determinant()));
    const QPointF place = fromFrame.inverted().map(point);
    const QRectF frame({}, m_settings.cropDescription->cropRect().size());
    if (!frame.adjusted(-pixels, -pixels, pixels, pixels).contains(place))
        return {};

    const auto side = [=](double position, double length) {
        const double inwards = std::min(pixels, length / 3); // a small frame can be moved, too
        return position < inwards ? -1 : position > length - inwards ? 1 : 0;
    };
    return Side{side(place.x(), frame.width()), side(place.y(), frame.height())};
}

bool CropTool::leftMouseDown(const KXMouseEvent& press)
{
    if (const auto side = sideAt(press.location))
        m_drag = {*side, *m_settings.cropDescription, press.location,
            m_canvas.view.transformFromCrop().inverted()};
    return true;
}

// What stays in place while this side is dragged.
static PSRect::Anchor anchorOpposite(int x, int y)
{
    if (x == 0)
        return y > 0 ? PSRect::BottomEdge : y < 0 ? PSRect::TopEdge : PSRect::Moved;
    if (y == 0)
        return x > 0 ? PSRect::LeftEdge : PSRect::RightEdge;
    if (x > 0)
        return y > 0 ? PSRect::BottomLeft : PSRect::TopLeft;
    return y > 0 ? PSRect::BottomRight : PSRect::TopRight;
}

void CropTool::leftMouseDragged(const KXMouseEvent& event)
{
    if (!m_drag)
        return;
    const auto& [side, frame, press, toFrame] = *m_drag;
    const QPointF way = toFrame.map(event.location) - toFrame.map(press);
    PSRect rect = PSRect::rectWithCGRect(frame.cropRect(), frame.aspectRatio());
    rect.setRotation(frame.rotation());
    rect.setAnchorPoint(anchorOpposite(side.x, side.y));
    if (side.x || side.y)
        rect.addOffset(2 * side.x * way.x(), 2 * side.y * way.y()); // the middle moves along
    else
        rect.addTranslation(-way.x(), -way.y()); // the photograph follows the pointer
    rect.constrainByRect({{}, frame.imageSize()}, KXOriginalImageLayer::minCropSize);

    QRectF place;
    double rotation = 0;
    rect.getCGRect(place, rotation);
    HWNCropDescription changed = frame;
    constexpr double slack = 1e-6; // pixels that rounding may cost
    changed.setCropRect({std::ceil(place.x() - slack), std::ceil(place.y() - slack),
        std::floor(place.width() + slack), std::floor(place.height() + slack)});
    setFrame(changed);
}

std::optional<QCursor> CropTool::cursorAt(QPointF point) const
{
    const auto side = m_drag ? m_drag->side : sideAt(point);
    if (!side)
        return Qt::ArrowCursor;
    if (!side->x && !side->y)
        return m_drag ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    const QTransform fromFrame = m_canvas.view.transformFromCrop();
    const QPointF outwards = fromFrame.map(QPointF(side->x, side->y)) - fromFrame.map(QPointF());
    return leftRightCursor(std::atan2(outwards.y(), outwards.x()));
}

// ---- look

void CropTool::paint(QPainter& painter) const
{
    const QRectF view(QPointF(), m_canvas.view.size());
    const QRectF frame = m_canvas.view.transformFromCrop().mapRect(
        QRectF({}, m_settings.cropDescription->cropRect().size()));
    QPainterPath around;
    around.addRect(view);
    around.addRect(frame); // a hole
    painter.fillPath(around, QColor(0, 0, 0, 132));

    painter.setPen(QColor(255, 255, 255, 190));
    painter.drawRect(frame);
    painter.setPen(QColor(255, 255, 255, 107));
    for (const double third : {1 / 3., 2 / 3.}) {
        const double x = frame.x() + third * frame.width(), y = frame.y() + third * frame.height();
        painter.drawLine(QPointF(x, frame.top()), QPointF(x, frame.bottom()));
        painter.drawLine(QPointF(frame.left(), y), QPointF(frame.right(), y));
    }
}

static const bool registered = registerTool({
    .mode = KXModeCrop,
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<CropTool>(canvas); },
    .strip = [] { return std::make_shared<KXCropModeViewController>(); },
    .onReset =
        [](KXDocument& document) {
            postNotificationName(kKXCropResetNotification, document.appState());
        },
});
