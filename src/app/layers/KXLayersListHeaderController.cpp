#include "layers/KXLayersListHeaderController.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "document/RWCommon.h"
#include "layers/KXLayerMenuController.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXNumberFormatter.h"
#include "sliders/KXSingleSliderPopoverController.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"

#include <QApplication>
#include <QHBoxLayout>

// ---- the view

QWidget* KXLayersListHeaderController::makeView()
{
    using Header = KXLayersListHeaderController;
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(
        uiPropertiesColorForKey("KXLayerListViewControllerBackgroundColorKey"));
    view->setFixedHeight(32);
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(6, 0, 6, 0);
    columns->setSpacing(2);

    addButton(columns, layerButton, "layerButton", "Layers", &Header::layerButtonPressed);
    layerButton->setText(localized("Layers"));
    layerButton->setPictogram("arrow_down");
    layerButton->setPictogramPosition(KXButton::Right);
    addButton(columns, addLayerButton, "addLayerButton", "Add Layer", &Header::onAddLayer);
    addLayerButton->setPictogram("add_filter_icon");
    addButton(
        columns, deleteLayerButton, "deleteLayerButton", "Delete Layer", &Header::onDeleteLayer);
    deleteLayerButton->setPictogram("delete_preset");
    deleteLayerButton->setCheckable(false);
    columns->addStretch();
    addButton(columns, blendModeButton, "blendModeButton", "Blend Mode", &Header::blendModeAction);
    addButton(columns, opacityButton, "opacityButton", "Opacity", &Header::opacityButtonPressed);
    addButton(columns, listButton, "listButton", "Current Layer", &Header::listButtonPressed);
    listButton->setPictogram(QIcon::fromTheme("overflow-menu"));
    return view;
}

// All are pushed while what they open is there.
KXButton* KXLayersListHeaderController::addButton(QLayout* columns, KXButton*& button,
    const char* name, const char* title, void (KXLayersListHeaderController::*action)())
{
    addOutlet(columns, button, name);
    button->setFlat(true);
    button->setCheckable(true);
    button->setToolTip(localized(title));
    QObject::connect(button, &QAbstractButton::clicked, button, [this, button, action] {
        if (activeLayer())
            (this->*action)();
        else
            button->setChecked(false);
    });
    return button;
}

void KXLayersListHeaderController::showMenu(
    KXButton* button, const std::shared_ptr<KXSuperMenu>& menu)
{
    auto release = m_guard([button] { button->setChecked(false); });
    menu->closeCallback = [close = menu->closeCallback, release]() mutable {
        if (close)
            close();
        release();
    };
    menu->show(button); // not held beyond that: it holds the layer with its picture
}

// ---- what the buttons do

void KXLayersListHeaderController::onAddLayer()
{
    if (QApplication::keyboardModifiers() & (Qt::AltModifier | Qt::ControlModifier)) {
        KXUIReaction(*mainModel).reactionMark(KXUIIdAddAdjustmentLayer);
        return addLayerButton->setChecked(false);
    }
    const auto menu = KXLayerMenuController::addLayerContextMenu(mainModel.lock());
    menu->settings.senderPosition = 1;
    showMenu(addLayerButton, menu);
}

void KXLayersListHeaderController::onDeleteLayer()
{
    KXUIReaction(*mainModel).reactionMark(KXUIIdLayerDelete);
}

void KXLayersListHeaderController::opacityButtonPressed()
{
    const auto layer = activeLayer();
    const auto setAmount = [this, layer](double percent) {
        m_opacityGesture.willChange(
            layer->historyManager(), "Opacity", true, KXNumberFormatter().textOf(percent));
        layer->setAmount(percent / 100);
    };
    m_opacitySlider = RWCommon::createAndPresentSingleSliderPopover(opacityButton,
        {.values = {0, 100, 100},
            .initialValue = layer->amount() * 100,
            .additionalTopOffset = 0,
            .valueDidChangeBlock = m_guard(setAmount),
            .valueDidEndChangingBlock = m_guard([this] { m_opacityGesture.end(); })});
}

void KXLayersListHeaderController::blendModeAction()
{
    const auto menu = KXLayerMenuController::blendModeMenuForLayer(
        activeLayer(), mainModel->pictureHistory(), [](const KXBlendMode& mode) {
            KXEditImageScreenAction::layerBlendSelection(mode.name()).fire();
        });
    showMenu(blendModeButton, menu);
}

void KXLayersListHeaderController::listButtonPressed()
{
    showMenu(
        listButton, KXLayerMenuController::contextMenuForLayers(mainModel.lock(), {activeLayer()}));
}

void KXLayersListHeaderController::layerButtonPressed()
{
    const auto menu = KXLayerMenuController::layersMenu(mainModel.lock());
    menu->settings.senderPosition = 1;
    showMenu(layerButton, menu);
}

// ---- the document

void KXLayersListHeaderController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    observePicture();
}

std::vector<KXNotificationObserver>
KXLayersListHeaderController::notificationObserversForMainModel()
{
    return {
        {KXDocumentNotification::didChangeImageProcessor, mainModel, [this] { observePicture(); }},
        {kKXTransitEndNotification, mainModel->appState(), [this] { validateButtons(); }},
    };
}

std::shared_ptr<KXLayer> KXLayersListHeaderController::activeLayer() const
{
    const auto processor = mainModel ? mainModel->imageProcessor() : nullptr;
    return processor ? processor->activeLayer() : nullptr;
}

void KXLayersListHeaderController::observePicture()
{
    m_pictureObservers.clear();
    if (const auto processor = mainModel ? mainModel->imageProcessor() : nullptr) {
        m_pictureObservers.add(
            kKXImageProcessorActiveLayerDidChange, processor, [this] { validateActiveLayer(); });
        m_pictureObservers.add(
            kKXImageProcessorLayersListDidChange, processor, [this] { validateButtons(); });
    }
    validateActiveLayer();
}

void KXLayersListHeaderController::validateActiveLayer()
{
    view();
    if (const auto slider = m_opacitySlider.lock())
        slider->closePopover(); // it is about the former layer
    m_layerObservers.clear();
    if (const auto layer = activeLayer())
        for (const char* name : {kKXImageLayerAmountDidChange, kKXImageLayerBlendModeDidChange})
            m_layerObservers.add(name, layer, [this] { showMix(); });
    validateButtons();
    showMix();
}

void KXLayersListHeaderController::validateButtons()
{
    const auto layer = activeLayer();
    view()->setEnabled(layer != nullptr);
    if (!layer)
        return;
    // One condition for buttons, menus and keys.
    const auto canUse = [&, object = QVariant::fromValue(layer)](KXUIMark mark) {
        return KXUIValidator(*mainModel).enabledMark(mark, object);
    };
    addLayerButton->setEnabled(canUse(KXUIIdAddAdjustmentLayer));
    deleteLayerButton->setEnabled(canUse(KXUIIdLayerDelete));
    blendModeButton->setEnabled(canUse(KXUIIdLayerDisable));
    opacityButton->setEnabled(canUse(KXUIIdLayerDisable));
}

void KXLayersListHeaderController::showMix()
{
    const auto layer = activeLayer();
    if (!layer)
        return;
    blendModeButton->setText(localized(layer->blendMode().name()));
    opacityButton->setText(QString("%1%").arg(qRound(layer->amount() * 100)));
    if (const auto slider = m_opacitySlider.lock())
        slider->updateSliderValue(layer->amount() * 100); // undo works while it is open
}
