#include "merge/KXHDRPreviewItem.h"

#include "canvas/screenColors.h"
#include "merge/PreviewGrid.h"
#include "presets/ThumbnailCache.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "views/drawing.h"

#include <QPainter>

// Pixels of the longer side: hardly more than are shown, as there may be a thousand pictures, but
// not others for each size of the window. Cameras put a preview of the largest size into their own
// files, which comes much sooner than a development.
static int sideOfThumbnail(double shown)
{
    constexpr int sides[] = {75, 150, 300, 600, 1200, 1600};
    const int* const fitting = std::ranges::lower_bound(sides, shown);
    return fitting == std::end(sides) ? sides[std::size(sides) - 1] : *fitting;
}

KXHDRPreviewItem::KXHDRPreviewItem(QWidget* parent)
    : QWidget(parent)
    , evValueLabel(new QLabel)
    , spinner(new KXSSpinner)
    , deleteButton(new RemoveButton(this))
{
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(spinner, 1, Qt::AlignCenter);
    rows->addWidget(evValueLabel);
    evValueLabel->setFixedHeight(PreviewGrid::labelHeight);
    evValueLabel->setAlignment(Qt::AlignHCenter | Qt::AlignBottom);
    evValueLabel->setFont(kitFont(12));
    evValueLabel->setForegroundRole(QPalette::PlaceholderText); // quieter than the pictures

    m_observers.add(kKXScreenColorsDidChange, {}, [this] {
        m_picture = {};
        update();
    });

    deleteButton->move(5, 5);
    deleteButton->setFocusPolicy(Qt::TabFocus);
    deleteButton->hidesAtRest = true;
    connect(deleteButton, &QAbstractButton::clicked, this, [this] {
        if (const auto report = deleteHandler) // a copy: the cell may end meanwhile
            report(QUrl(m_exposure.url));
    });
}

KXHDRPreviewItem::~KXHDRPreviewItem() { m_loading.request_stop(); }

void KXHDRPreviewItem::setExposure(const Exposure& exposure, bool canRemoved)
{
    if (exposure.url != m_exposure.url) {
        m_loading.request_stop();
        m_loading = {};
        m_thumbnail.reset();
        m_sideOfThumbnail = 0;
        m_picture = {};
    }
    m_exposure = exposure;
    m_canRemoved = canRemoved;
}

void KXHDRPreviewItem::loadThumbnail()
{
    const double shown = std::max(width(), height() - PreviewGrid::labelHeight);
    const int side = sideOfThumbnail(shown * devicePixelRatioF());
    const auto show = [this, side, url = m_exposure.url](const KXImage::Ref& image) {
        if (url != m_exposure.url) // the cell has been reused
            return;
        m_thumbnail = image;
        m_sideOfThumbnail = side;
        m_picture = {};
        validateUI();
    };
    const QString path = m_exposure.url.toLocalFile();
    if (!m_thumbnail)
        if (const KXImage::Ref stored = ThumbnailCache::storedImageForPath(path))
            m_thumbnail = stored; // until a sharp one has come
    if (side > m_sideOfThumbnail)
        ThumbnailCache::getCachedThumbForPath(path, side, m_guard(show), m_loading.get_token());
    validateUI(); // not before: a button that hides for a moment loses the focus
}

void KXHDRPreviewItem::validateUI()
{
    const QString ev = m_exposure.evText();
    const bool isNarrow = evValueLabel->fontMetrics().horizontalAdvance(ev) > width();
    evValueLabel->setText(isNarrow ? QString() : ev);
    setAccessibleName(m_exposure.title());
    setToolTip(Qt::convertFromPlainText(m_exposure.url.fileName()));
    setAccessibleDescription(
        m_exposure.url.fileName()); // else that of the tool tip, with its markup
    deleteButton->setAccessibleDescription(m_exposure.title());
    deleteButton->setVisible(isLoaded() && m_canRemoved);
    if (isLoaded())
        spinner->stopAnimation();
    else
        spinner->startAnimation();
    update();
}

void KXHDRPreviewItem::enterEvent(QEnterEvent*) { deleteButton->update(); }

void KXHDRPreviewItem::leaveEvent(QEvent*) { deleteButton->update(); }

// Scaled once and with care: a screen shows fewer pixels than the thumbnail has.
QPixmap KXHDRPreviewItem::pictureOfSize(QSize pixels, double ratio)
{
    if (m_picture.size() != pixels) {
        const QImage image = (*m_thumbnail)->CGImage(screenColorsOf(*this));
        QPixmap scaled = QPixmap::fromImage(
            image.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
        scaled.setDevicePixelRatio(ratio);
        m_picture = imageWithCornerRadius(scaled, theme().cornerRadius);
    }
    return m_picture;
}

void KXHDRPreviewItem::paintEvent(QPaintEvent*)
{
    if (!isLoaded())
        return;
    QPainter painter(this);
    const QRectF room(0, 0, width(), height() - PreviewGrid::labelHeight);
    if (!*m_thumbnail)
        return paintShape(painter, room, theme().cornerRadius, theme().panel);

    QRectF place({}, (*m_thumbnail)->size().scaled(room.size(), Qt::KeepAspectRatio));
    place.moveCenter(room.center());
    place = onPixels(painter, place);
    const double ratio = devicePixelRatioF();
    const QSize pixels = (place.size() * ratio).toSize().expandedTo({1, 1});
    painter.drawPixmap(place.topLeft(), pictureOfSize(pixels, ratio));
}
