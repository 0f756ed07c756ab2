#include "canvas/KXSCompareViewController.h"

#include "animation/alpha.h"
#include "canvas/OverlayLabel.h"
#include "resources/KXSLocalization.h"
#include "views/subviews.h"

static constexpr int kLineViewWidth = 12;
static constexpr int kKeyStep = 10;
static constexpr double kSeconds = 0.25;

// ---- the view

template <class View> static void addPart(QWidget* to, View*& member, const char* name)
{
    member = new View(to);
    member->setObjectName(name);
}

QWidget* KXSCompareViewController::makeView()
{
    auto* view = new QWidget;
    addPart(view, mainViewContainer, "mainViewContainer");
    addPart(view, compareViewContainer, "compareViewContainer");
    addPart(view, splitLineView, "splitLineView");
    addPart(view, beforeAfterLabelsContainer, "beforeAfterLabelsContainer");
    beforeAfterLabelsContainer->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_beforeLabel = new OverlayLabel(localized("Before"), beforeAfterLabelsContainer);
    m_afterLabel = new OverlayLabel(localized("After"), beforeAfterLabelsContainer);
    return view;
}

void KXSCompareViewController::viewDidLoad()
{
    compareViewContainer->hide();
    for (QWidget* part : {static_cast<QWidget*>(splitLineView), beforeAfterLabelsContainer}) {
        part->hide();
        setAlpha(part, 0);
    }

    splitLineView->setAccessibleName(localized("Line between before and after"));
    splitLineView->mouseDownBlock = [this](const KXMouseEvent& event) {
        if (event.clickCount == 2)
            resetSplitFactor();
        m_grip = splitLineView->x() + event.location.x() - linePosition();
    };
    splitLineView->mouseDraggedBlock = [this](const KXMouseEvent& event) {
        dragLineTo(splitLineView->x() + event.location.x() - m_grip);
    };
    splitLineView->arrowKeyBlock
        = [this](int direction) { dragLineTo(linePosition() + direction * kKeyStep); };
}

void KXSCompareViewController::viewDidLayout()
{
    layoutViews();
    updateSplitLineRange();
    if (m_compareMode == 0)
        setLinePosition(positionOfFactor());
}

void KXSCompareViewController::layoutViews()
{
    const QSize size = view()->size();
    mainViewContainer->resize(size); // moves the picture, and the line with it
    const int line = linePosition();
    compareViewContainer->resize(std::max(0, line), size.height());
    if (m_compareView)
        m_compareView->resize(size);
    splitLineView->setGeometry(line - kLineViewWidth / 2, 0, kLineViewWidth, size.height());
    layoutLabels();
}

// A label that has no room beside the line goes.
void KXSCompareViewController::layoutLabels()
{
    const int line = linePosition(), width = view()->width(), margin = OverlayLabel::margin;
    const QSize before = m_beforeLabel->sizeHint(), after = m_afterLabel->sizeHint();
    beforeAfterLabelsContainer->setGeometry(
        0, int(shownContent().top()) + margin, width, before.height());
    m_beforeLabel->setGeometry({{line - margin - before.width(), 0}, before});
    m_afterLabel->setGeometry({{line + margin, 0}, after});
    m_beforeLabel->setVisible(m_beforeLabel->x() >= 0);
    m_afterLabel->setVisible(m_afterLabel->geometry().right() < width);
}

// ---- what it shows

void KXSCompareViewController::setMainView(QWidget* mainView)
{
    view();
    mainViewContainer->updateContentWithFitToSize(mainView);
    splitLineView->pictureBelow = mainView;
}

void KXSCompareViewController::setCompareView(QWidget* compareView)
{
    view();
    if (m_compareView == compareView)
        return;
    if (m_compareView)
        m_compareView->setParent(nullptr);
    m_compareView = compareView;
    if (compareView)
        addSubview(compareView, compareViewContainer, 1);
    layoutViews();
}

void KXSCompareViewController::setMainViewContentFrame(const QRectF& frame)
{
    const QRectF former = std::exchange(m_mainViewContentFrame, frame);
    const QSize size = view()->size();
    if (std::exchange(m_sizeAroundContent, size) != size && former.width() > 0) {
        m_lineMotion.stop();
        setLinePosition(frame.x() + (m_line - former.x()) * frame.width() / former.width());
    }
    layoutLabels();
    updateSplitLineRange();
}

QRectF KXSCompareViewController::shownContent()
{
    const QRectF all = view()->rect();
    return m_mainViewContentFrame.isNull() ? all : m_mainViewContentFrame & all;
}

void KXSCompareViewController::setCompareMode(int mode)
{
    if (std::exchange(m_compareMode, mode) != mode)
        refreshViews();
}

void KXSCompareViewController::setBeforeAfterLabelsVisible(bool isVisible)
{
    if (std::exchange(m_beforeAfterLabelsVisible, isVisible) != isVisible)
        refreshViews();
}

// Disabled are those that go: they take no clicks on their way.
static void fade(QWidget* part, bool isShown)
{
    part->setEnabled(isShown);
    if (isShown)
        part->show();
    fadeTo(part, isShown, kSeconds, [part = QPointer(part)](bool finished) {
        if (part && finished && !part->isEnabled())
            part->hide();
    });
}

// The pictures come and go at once, because a canvas can't be faded.
void KXSCompareViewController::refreshViews()
{
    view();
    compareViewContainer->setVisible(m_compareMode == 1);
    fade(splitLineView, m_compareMode != 0);
    fade(beforeAfterLabelsContainer, m_compareMode != 0 && m_beforeAfterLabelsVisible);
}

// ---- the line

// A bit away from the edges of the picture, where there would be nothing to compare.
void KXSCompareViewController::updateSplitLineRange()
{
    const QRectF content = shownContent();
    const int margin = int(content.width() * 0.05);
    const Range range{int(content.x()) + margin + kLineViewWidth,
        std::max(1, int(content.width()) - 2 * margin - kLineViewWidth)};
    if (std::exchange(m_positionRange, range) == range)
        return;

    const int line = linePosition();
    if (line >= range.location && line < range.location + range.length)
        return;
    m_lineMotion.start(kSeconds, [this, from = line, to = positionOfFactor()](double progress) {
        setLinePosition(from + (to - from) * progress);
    });
}

int KXSCompareViewController::usableLength()
{
    return std::min(view()->width(), m_positionRange.length);
}

int KXSCompareViewController::positionOfFactor()
{
    return m_positionRange.location + int(std::lround(m_splitFactor * usableLength()));
}

void KXSCompareViewController::setLinePosition(double position)
{
    m_line = position;
    layoutViews();
}

void KXSCompareViewController::setSplitFactor(double factor)
{
    m_lineMotion.stop();
    m_splitFactor = factor;
    setLinePosition(positionOfFactor());
}

void KXSCompareViewController::resetSplitFactor() { setSplitFactor(0.5); }

void KXSCompareViewController::dragLineTo(double position)
{
    const double length = usableLength(), way = position - m_positionRange.location;
    if (length > 1) // else the picture is too narrow to be parted
        setSplitFactor(std::clamp(way, -double(kLineViewWidth), length) / length);
}
