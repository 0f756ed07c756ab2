#pragma once

#include "canvas/KXBeginDrawViewController.h"
#include "canvas/KXImageView.h"
#include "canvas/KXPreviewAdditionalToolbar.h"
#include "canvas/KXSCompareViewController.h"
#include "canvas/PreviewRoad.h"
#include "menus/KXBackgroundColorSelectionMenu.h"
#include "screens/ScreenProfile.h"

class KXGridView;
class OverlayLabel;
class ScaleLabel;

// The canvas of the window: shows the document's picture in the mode that is current, and does what
// menus, keys and buttons ask of it.
class KXPreviewViewController : public KXViewController, public KXImageViewDelegate {
public:
    KXPreviewViewController();
    ~KXPreviewViewController() override;

    KXImageView* imageView = nullptr;
    KXImageView* compareImageView = nullptr; // the picture before all changes
    KXGridView* gridView = nullptr;
    KXPreviewAdditionalToolbar previewAdditionalToolbar; // of a tool, below the picture

    void setMainModel(std::shared_ptr<KXDocument> document) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;
    PreviewRoad& road() { return *m_road; }
    std::shared_ptr<KXColorSelectionMenu> backgroundColorMenu(); // of what surrounds the picture

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewDidLayout() override;

private:
    quint64 currentMode() const;
    void enterMode(quint64 mode);
    void showAboveHand(const MakeCanvasTool& makeTool);
    Canvas canvas();
    void setTool(std::unique_ptr<CanvasTool> tool);
    void changeCompareModeTo(int mode);
    void compareDidClick(bool isOn);
    void quickCompareDidClick(bool isOn);
    void showBefore(bool isOn);

    void showColorsByProfile(const QByteArray& icc);
    void zoom(const ZoomRequest& request);
    void storeZoom();
    void setGridVisible(bool isVisible);
    void layoutOverPicture();
    void setProcessing(bool isProcessing);
    void setBackgroundColor(int index);
    void showBackgroundColorMenu(const KXMouseEvent& event);

    void didUpdateRegion() override;
    void didChangeZoom() override;
    void didEndAnimation() override;
    void didReceiveRightClick(const KXMouseEvent& event, bool insidePreview) override;
    void didScrollWheelUp(bool isUp) override;
    bool canNavigate() override;
    bool passesMouseEvents() override;
    bool isDrawing() override;

    std::unique_ptr<PreviewRoad> m_road;
    KXBeginDrawViewController m_beginDrawController;
    std::unique_ptr<CanvasTool> m_tool; // null: the hand
    KXSCompareViewController m_compareViewController;
    ScaleLabel* m_scaleLabel = nullptr;
    OverlayLabel* m_beforeLabel = nullptr; // while the whole view shows the picture before changes
    KXDelayedCall m_progressInfo;
    ScreenProfile m_screenProfile{[this](const QByteArray& icc) { showColorsByProfile(icc); }};
    std::shared_ptr<KXColorSelectionMenu> m_backgroundColors;
};
