#include "window/KXHeaderToolsController.h"

#include "classes/classes.h"
#include "document/KXInjectorService.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"

#include <QLabel>

static const bool registered = registerClass<KXHeaderToolsController, KXViewController>();

// ---- the view

QWidget* KXHeaderToolsController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(uiPropertiesColorForKey("KXHeaderToolsControllerBackgroundColorKey"));
    view->setFixedHeight(32);
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(6, 0, theme().margin, 0);
    columns->setSpacing(2);
    addButton(columns, histogramButton, "histogramButton", "histogram_icon", "Histogram",
        [](auto& state) { state.setHistogramVisible(!state.isHistogramVisible()); });
    addButton(columns, layersButton, "layersButton", "layers_icon", "Layers",
        [](auto& state) { state.setLayersVisible(!state.isLayersVisible()); });
    addButton(columns, infoButton, "infoButton", "info_icon", "Image Info",
        [](auto& state) { state.setImageInfoAvailable(!state.isImageInfoAvailable(), true); });
    layersButton->setVisible(
        KXInjectorService::resolveImplementationClassForProtocol("KXLayerListProtocol"));
    columns->addStretch();
    for (auto& [label, name] :
        {std::pair<QLabel*&, const char*>(sizeLabel, "sizeLabel"), {bitsLabel, "bitsLabel"}}) {
        addOutlet(columns, label, name);
        label->setFont(kitFont());
        label->setForegroundRole(QPalette::PlaceholderText);
    }
    columns->insertSpacing(columns->count() - 1, theme().spacing);
    return view;
}

void KXHeaderToolsController::addButton(QLayout* columns, KXButton*& button, const char* name,
    const char* picture, const char* title, std::function<void(KXAppStateService&)> toggle)
{
    addOutlet(columns, button, name);
    button->setCheckable(true);
    button->setPictogram(picture);
    button->setToolTip(localized(title));
    QObject::connect(button, &QAbstractButton::clicked, button, [this, toggle] {
        if (mainModel)
            toggle(*mainModel->appState());
        updateButtonState();
    });
}

// ---- the document

void KXHeaderToolsController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(std::move(model));
    view();
    updateButtonState();
    updateLabels();
}

std::vector<KXNotificationObserver> KXHeaderToolsController::notificationObserversForMainModel()
{
    const auto state = mainModel->appState();
    const auto update = [this] { updateButtonState(); };
    const auto describe = [this] { updateLabels(); };
    return {
        {kKXToolbarUpdateNotification, state, update},
        {kKXAppStateShowInfoChangeNotification, state, update},
        {kKXPreviewConfigureOriginalImageNotification, state, describe},
        // By any processor: the document gets its own while it loads.
        {kKXImageProcessorCropDescriptionDidChange, {}, describe},
        {kKXImageProcessorImageOrientationDidChange, {}, describe},
    };
}

void KXHeaderToolsController::updateButtonState()
{
    if (!mainModel)
        return;
    const auto state = mainModel->appState();
    histogramButton->setChecked(state->isHistogramVisible());
    layersButton->setChecked(state->isLayersVisible());
    infoButton->setChecked(state->isImageInfoAvailable());
}

void KXHeaderToolsController::updateLabels()
{
    const auto processor = mainModel ? mainModel->imageProcessor() : nullptr;
    if (!processor || !processor->isLoaded())
        return;
    const QSize size = processor->uprightImageSize().toSize();
    sizeLabel->setText(QString("%1 x %2 px").arg(size.width()).arg(size.height()));
    sizeLabel->setHidden(size.isEmpty());
    bitsLabel->setText(QString("%1-bit").arg(processor->exifInfo()->bitsPerChannel));
}
