#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "popovers/KXSuperPopoverController.h"

class KXSuperMenu;
class PathLabel;
class QLabel;

// The history popover opened or closed, object: the document.
inline constexpr char kKXTopbarHistoryOpenNotification[] = "kKXTopbarHistoryOpenNotification";
inline constexpr char kKXTopbarHistoryCloseNotification[] = "kKXTopbarHistoryCloseNotification";

// The bar across the top of the window: the name of the picture, and buttons for what is needed all
// the time. Each carries the name of its command and looks as that allows.
class KXTopbarViewController : public KXViewController {
public:
    KXButton *openButton = nullptr, *batchButton = nullptr, *shareButton = nullptr;
    QLabel* fileIconView = nullptr;
    PathLabel* fileNameField = nullptr;
    KXButton *zoomOutButton = nullptr, *zoomPercentButton = nullptr, *zoomInButton = nullptr,
             *fitButton = nullptr, *originalSizeButton = nullptr;
    KXButton *toggleCompareButton = nullptr, *quickCompareButton = nullptr;
    KXButton *undoButton = nullptr, *redoButton = nullptr, *historyButton = nullptr;
    KXButton *cropButton = nullptr, *presetsVisibleButton = nullptr,
             *adjustersVisibleButton = nullptr;
    KXButton *pluginCancelButton = nullptr, *pluginApplyButton = nullptr; // only for a host program

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    void reload() override; // the document has another name
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;

private:
    struct Panels {
        bool presets = true, adjusters = true;
    };

    void addButton(QLayout* row, KXButton*& button, const char* name, qint64 mark,
        const char* picture, std::function<void()> action = {});
    void addFileButtons(QLayout* row);
    void addFileTitle(QLayout* row);
    void addZoomButtons(QLayout* row);
    void addEditButtons(QLayout* row);
    void addPanelButtons(QLayout* row);
    void addPluginButtons(QLayout* row);

    void react(const KXButton* sender);
    void showMenu(KXButton* sender, std::shared_ptr<KXSuperMenu> menu);
    void btnHistoryPressed();
    void onCropClick();
    void setPanelsVisible(const Panels& panels);
    Panels visiblePanels() const;
    void toolPanelsNeedVisibilityChange();

    void validateUI();
    void validateZoom();
    void validateHistoryButtons();

    std::vector<KXButton*> m_buttons; // those that do just what their command does
    std::shared_ptr<KXSuperMenu> m_menu; // the latest
    std::unique_ptr<KXSuperPopoverController> m_history; // while shown
    Panels m_toolPanelsVisibilityState; // before Tab hid them
};
