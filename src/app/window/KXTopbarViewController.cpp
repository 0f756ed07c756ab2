#include "window/KXTopbarViewController.h"

#include "canvas/KXZoomSelectionController.h"
#include "canvas/zoomPercent.h"
#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "commands/notifications.h"
#include "document/BuildFeatures.h"
#include "document/KXInjectorService.h"
#include "hosts/KXSPluginModeManager.h"
#include "menus/styles.h"
#include "resources/KXSLocalization.h"
#include "sharing/KXVelShareModel.h"
#include "tables/KXMode.h"
#include "text/PathLabel.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"
#include "window/KXHistoryPopoverController.h"
#include "window/KXOpenSelectionController.h"
#include "window/KXWindow.h"

#include <QMimeDatabase>
#include <QMouseEvent>

static const bool registered = registerClass<KXTopbarViewController, KXViewController>();

static const KXSPluginModeManager& host() { return KXSPluginModeManager::sharedManager(); }

// ---- the view

namespace {

class KXTopbarView : public KXAbstractBackgroundView {
protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override
    {
        auto* ownWindow = dynamic_cast<KXWindow*>(window());
        if (ownWindow && event->button() == Qt::LeftButton
            && !(event->modifiers() & Qt::ControlModifier))
            ownWindow->switchFitScreen();
    }
};

} // namespace

static QHBoxLayout* addGroup(QBoxLayout* row)
{
    auto* group = new QHBoxLayout;
    group->setSpacing(2);
    row->addLayout(group);
    return group;
}

QWidget* KXTopbarViewController::makeView()
{
    auto* view = new KXTopbarView;
    view->setBackgroundColor(theme().panel);
    view->setFixedHeight(44);
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins(theme().spacing, 0, theme().spacing, 0);
    row->setSpacing(14);
    // A host has opened the picture and gets it back.
    if (!host().isPluginMode() && BuildFeatures::shared().files)
        addFileButtons(addGroup(row));
    QHBoxLayout* title = addGroup(row);
    title->setSpacing(6);
    row->setStretchFactor(title, 1);
    addFileTitle(title);
    addZoomButtons(addGroup(row));
    addEditButtons(addGroup(row));
    addPanelButtons(addGroup(row));
    if (host().isPluginMode())
        addPluginButtons(addGroup(row));
    view->setEnabled(false); // the window may be there before the first document
    return view;
}

void KXTopbarViewController::addButton(QLayout* row, KXButton*& button, const char* name,
    qint64 mark, const char* picture, std::function<void()> action)
{
    addOutlet(row, button, name);
    button->identifier = KXUserInterfaceService::sharedInstance().identifierForMark(KXUIMark(mark));
    button->setPictogram(picture);
    if (!action) {
        m_buttons.push_back(button);
        action = [this, sender = button] { react(sender); };
    }
    QObject::connect(button, &QAbstractButton::clicked, button, [this, action = std::move(action)] {
        if (mainModel) // the document may have ended
            action();
    });
}

void KXTopbarViewController::addFileButtons(QLayout* row)
{
    addButton(row, openButton, "openButton", KXUIIdOpenDocument, "openIcon",
        [this] { showMenu(openButton, std::make_shared<KXOpenSelectionController>(mainModel)); });
    addButton(row, batchButton, "batchButton", KXUIIdBatch, "batchIcon");
    addButton(row, shareButton, "shareButton", KXUIIdShare, "arrow_down", [this] {
        showMenu(shareButton, KXVelShareModel(whileItLives(mainModel.lock())).shareController());
    });
    openButton->setCheckable(true);
    shareButton->setCheckable(true);
    shareButton->setFlat(true);
    shareButton->setText(localized("Export and Share"));
    shareButton->setPictogramPosition(KXButton::Right);
}

void KXTopbarViewController::addFileTitle(QLayout* row)
{
    auto* columns = static_cast<QHBoxLayout*>(row);
    columns->addStretch();
    addOutlet(columns, fileIconView, "fileIconView");
    addOutlet(columns, fileNameField, "fileNameField");
    fileNameField->setFont(kitFont(12));
    columns->addStretch();
}

void KXTopbarViewController::addZoomButtons(QLayout* row)
{
    addButton(row, zoomOutButton, "zoomOutButton", KXUIIdZoomOut, "tb_zoom_out_icon");
    addButton(row, zoomPercentButton, "zoomPercentButton", KXUIIdZoomPopup, "arrow_down", [this] {
        showMenu(zoomPercentButton,
            KXZoomSelectionController::selectionControllerWithMainModel(mainModel.lock()));
    });
    addButton(row, zoomInButton, "zoomInButton", KXUIIdZoomIn, "tb_zoom_in_icon");
    addButton(row, fitButton, "fitButton", KXUIIdZoomFit, "tb_fit_icon");
    addButton(row, originalSizeButton, "originalSizeButton", KXUIIdZoomOriginalSize,
        "tb_original_size_icon");
    fitButton->hide(); // takes turns with the last one
    zoomPercentButton->setCheckable(true);
    zoomPercentButton->setFlat(true);
    zoomPercentButton->setFixedWidth(70); // for 3000 % too
    zoomPercentButton->setPictogramPosition(KXButton::Right);
    zoomPercentButton->setToolTip(localized("Zoom"));
}

void KXTopbarViewController::addEditButtons(QLayout* row)
{
    addButton(
        row, toggleCompareButton, "toggleCompareButton", KXUIIdToggleCompare, "tb_compare_icon");
    addButton(
        row, quickCompareButton, "quickCompareButton", KXUIIdQuickCompare, "quick_compare_icon");
    addButton(row, undoButton, "undoButton", KXUIIdUndo, "tb_undo_icon");
    addButton(row, redoButton, "redoButton", KXUIIdRedo, "tb_redo_icon");
    addButton(row, historyButton, "historyButton", KXUIIdHistory, "tb_history_icon",
        [this] { btnHistoryPressed(); });
    for (KXButton* button : {toggleCompareButton, quickCompareButton, historyButton})
        button->setCheckable(true);
}

void KXTopbarViewController::addPanelButtons(QLayout* row)
{
    addButton(row, cropButton, "cropButton", KXUIIdCrop, "tb_crop_icon", [this] { onCropClick(); });
    addButton(row, presetsVisibleButton, "presetsVisibleButton", KXUIIdPresetsVisible,
        "preset_icon", [this] {
            setPanelsVisible({presetsVisibleButton->isChecked(), visiblePanels().adjusters});
        });
    addButton(row, adjustersVisibleButton, "adjustersVisibleButton", KXUIIdAdjustersVisible,
        "filters_icon", [this] {
            setPanelsVisible({visiblePanels().presets, adjustersVisibleButton->isChecked()});
        });
    presetsVisibleButton->setToolTip(localized("Looks"));
    adjustersVisibleButton->setToolTip(localized("Side Panel"));
    cropButton->tag = KXModeCrop;
    for (KXButton* button : {cropButton, presetsVisibleButton, adjustersVisibleButton}) {
        button->setCheckable(true);
        QSizePolicy policy = button->sizePolicy();
        policy.setRetainSizeWhenHidden(button != cropButton); // the others stay where they are
        button->setSizePolicy(policy);
    }
}

void KXTopbarViewController::addPluginButtons(QLayout* row)
{
    addButton(row, pluginCancelButton, "pluginCancelButton", KXUIIdPluginCancel, "");
    addButton(row, pluginApplyButton, "pluginApplyButton", KXUIIdPluginApply, "");
    pluginCancelButton->setText(localized("Cancel"));
    pluginApplyButton->setText(localized("Apply"));
    pluginApplyButton->setDefault(true);
}

// ---- what buttons do

void KXTopbarViewController::react(const KXButton* sender)
{
    KXUIReaction(*mainModel).reactionIdentifier(sender->identifier);
    validateUI(); // a click has turned the button over, whatever became of it
}

void KXTopbarViewController::showMenu(KXButton* sender, std::shared_ptr<KXSuperMenu> menu)
{
    m_menu = std::move(menu);
    m_menu->closeCallback = [button = QPointer(sender)] {
        if (button)
            button->setChecked(false);
    };
    m_menu->show(sender);
}

void KXTopbarViewController::btnHistoryPressed()
{
    const auto content = std::make_shared<KXHistoryPopoverController>();
    content->setMainModel(mainModel.lock());
    m_history = std::make_unique<KXSuperPopoverController>(content, view()->window());
    m_history->settings = popoverWithHistoryStyleSettings();
    m_history->settings.offsetsFromPositionView = {4, 4, 4, 8};
    m_history->closeCallback = m_guard([this, document = mainModel] {
        historyButton->setChecked(false);
        m_history = nullptr;
        postNotificationName(kKXTopbarHistoryCloseNotification, document);
    });
    postNotificationName(kKXTopbarHistoryOpenNotification, mainModel);
    m_history->presentPopoverFromRect(historyButton->rect(), historyButton, 8);
}

// A second click gives the new frame up; any other way out of the tool keeps it.
void KXTopbarViewController::onCropClick()
{
    const auto state = mainModel->appState();
    if (state->isCurrentMode({KXModeCrop}))
        state->onSubbarApplyOrCancel(false);
    else
        state->transitStartWithRelease(quint64(cropButton->tag));
    validateUI();
}

// ---- panels

static bool hasPresetsPanel()
{
    return KXInjectorService::resolveImplementationClassForProtocol("KXPresetViewProtocol");
}

KXTopbarViewController::Panels KXTopbarViewController::visiblePanels() const
{
    const auto state = mainModel->appState();
    return {state->isPresetsVisible() && hasPresetsPanel(), state->isAdjustersVisible()};
}

void KXTopbarViewController::setPanelsVisible(const Panels& panels)
{
    const auto state = mainModel->appState();
    if (state->canShowPanels()) {
        if (hasPresetsPanel())
            state->setPresetsVisible(panels.presets, true);
        state->setAdjustersVisible(panels.adjusters, true);
    }
    validateUI();
}

// Tab hides what is open, and brings just that back.
void KXTopbarViewController::toolPanelsNeedVisibilityChange()
{
    const Panels visible = visiblePanels();
    if (visible.presets || visible.adjusters) {
        m_toolPanelsVisibilityState = visible;
        setPanelsVisible({false, false});
    } else {
        setPanelsVisible(m_toolPanelsVisibilityState);
    }
}

// ---- how buttons look

void KXTopbarViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    m_history = nullptr;
    KXViewController::setMainModel(std::move(model));
    view()->setEnabled(bool(mainModel));
    m_toolPanelsVisibilityState = {};
    reload();
    validateUI();
}

std::vector<KXNotificationObserver> KXTopbarViewController::notificationObserversForMainModel()
{
    const auto document = mainModel.lock();
    const auto state = document->appState();
    const auto validate = [this] { validateUI(); };
    return {
        {kKXTransitEndNotification, state, validate},
        {kKXTopbarPresetsVisibleChangeStateNotification, state, validate},
        {kKXTopbarAdjustersVisibleChangeStateNotification, state, validate},
        {kKXTopbarCompareNotification, state, validate},
        {kKXTopbarQuickCompareNotification, state, validate},
        {kKXKeyTABDidClickNotification, state, [this] { toolPanelsNeedVisibilityChange(); }},
        {KXZoomChangeNotification, document, [this] { validateZoom(); }},
        // Of any history: a tool may have its own for a while.
        {KXHistoryCurrentLevelDidChangeNotification, {}, [this] { validateHistoryButtons(); }},
        {KXMainModelDidChangeHistoryManagerNotification, document,
            [this] { validateHistoryButtons(); }},
    };
}

void KXTopbarViewController::reload()
{
    const QString path = mainModel ? mainModel->originalImagePath() : QString();
    const QMimeType type = QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension);
    fileIconView->setPixmap(
        path.isEmpty() ? QPixmap() : QIcon::fromTheme(type.iconName()).pixmap(16));
    fileIconView->setToolTip(path);
    fileNameField->setText(path.isEmpty() ? QString() : mainModel->displayName());
}

void KXTopbarViewController::validateUI()
{
    const auto state = mainModel ? mainModel->appState() : nullptr;
    if (!state || state->isCurrentMode({KXModeTransit})) // its end will tell
        return;
    const KXUIValidator validator(*mainModel);
    for (KXButton* button : m_buttons)
        validator.validate(button);
    for (KXButton* button : {openButton, shareButton})
        if (button)
            validator.validate(button);
    if (batchButton && state->isCurrentMode({KXModeHDRMerge})) // as nothing else can be opened
        batchButton->setEnabled(false);
    validator.validate(cropButton);
    cropButton->setHidden(host().needsSameSize());
    validateZoom();
    validateHistoryButtons();

    const Panels visible = visiblePanels();
    presetsVisibleButton->setVisible(state->canShowPanels());
    presetsVisibleButton->setEnabled(hasPresetsPanel());
    presetsVisibleButton->setChecked(visible.presets);
    adjustersVisibleButton->setVisible(state->canShowPanels());
    adjustersVisibleButton->setChecked(visible.adjusters);
}

void KXTopbarViewController::validateZoom()
{
    const auto state = mainModel->appState();
    const KXUIValidator validator(*mainModel);
    zoomInButton->setEnabled(validator.enabledMark(KXUIIdZoomIn));
    zoomOutButton->setEnabled(validator.enabledMark(KXUIIdZoomOut));
    zoomPercentButton->setEnabled(validator.enabledMark(KXUIIdZoomFit));
    zoomPercentButton->setText(QString("%1%").arg(zoomPercent(state->imageScale)));
    fitButton->setHidden(state->isFitToScreen);
    originalSizeButton->setHidden(!state->isFitToScreen);
}

void KXTopbarViewController::validateHistoryButtons()
{
    const KXUIValidator validator(*mainModel);
    validator.validate(undoButton);
    validator.validate(redoButton);
    historyButton->setToolTip(localized("History"));
    historyButton->setEnabled(KXUserInterfaceService::sharedInstance().enabled(
                                  KXUIIdHistory, mainModel->appState()->currentMode())
        && mainModel->historyManager()->levelsOfHistory() > 1);
}
