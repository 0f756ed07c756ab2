#pragma once

#include "animation/KXAnimation.h"
#include "canvas/KXSSplitLineView.h"
#include "controllers/KXContainer.h"
#include "document/KXViewController.h"

class OverlayLabel;

// Two views of one picture, parted by a line that can be dragged: before the changes at its left,
// after them at its right. Both are as large as the whole view, so that a place in the picture
// doesn't move with the line. Positions are points from the left edge.
class KXSCompareViewController : public KXViewController {
public:
    KXContainer* mainViewContainer = nullptr;
    QWidget* compareViewContainer = nullptr; // ends at the line and cuts off its view there
    KXSSplitLineView* splitLineView = nullptr;
    QWidget* beforeAfterLabelsContainer = nullptr;

    // Both move into this view and end with it, unless they are taken out before.
    void setMainView(QWidget* view);
    void setCompareView(QWidget* view);

    // Where the main view has the picture, with what lies beyond the view. The line stays inside,
    // and at its place in the picture when the view gets another size. Empty: everywhere.
    void setMainViewContentFrame(const QRectF& frame);

    int compareMode() const { return m_compareMode; }
    void setCompareMode(int mode); // 0 off, 1 both views, else the line alone
    bool beforeAfterLabelsVisible() const { return m_beforeAfterLabelsVisible; }
    void setBeforeAfterLabelsVisible(bool isVisible); // together with the line

    // From 0 at the left end of where the line may stand to 1 at the right one.
    double splitFactor() const { return m_splitFactor; }
    void setSplitFactor(double factor);
    void resetSplitFactor(); // to the middle

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewDidLayout() override;

private:
    struct Range {
        int location = 0, length = 1;
        bool operator==(const Range&) const = default;
    };

    QRectF shownContent();
    void refreshViews();
    void updateSplitLineRange();
    int usableLength();
    int positionOfFactor();
    int linePosition() const { return int(std::lround(m_line)); }
    void setLinePosition(double position);
    void dragLineTo(double position);
    void layoutViews();
    void layoutLabels();

    QPointer<QWidget> m_compareView;
    OverlayLabel *m_beforeLabel = nullptr, *m_afterLabel = nullptr;
    QRectF m_mainViewContentFrame;
    QSize m_sizeAroundContent; // of the view at that time
    int m_compareMode = 0;
    bool m_beforeAfterLabelsVisible = true;

    double m_splitFactor = 0.5;
    Range m_positionRange;
    double m_line = 0; // not rounded, else it would drift while the window is resized
    double m_grip = 0; // from the line to the pointer that holds it
    KXAnimation m_lineMotion;
};
