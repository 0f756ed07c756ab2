#include "layers/KXLayerViewController.h"

#include "crop/upright.h"
#include "picturefiles/Source.h"
#include "processor/Originals.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "tools/masks/KXBrushToolSelectionController.h"
#include "views/KXTrackingView.h"

static constexpr int kHeight = 34;

// ---- the view

KXLayerViewController::KXLayerViewController()
{
    setViewModel(std::make_shared<KXLayerViewModel>());
}

QWidget* KXLayerViewController::makeView()
{
    auto* view = new KXTrackingView;
    view->setFixedHeight(kHeight);
    view->setBorderColor(theme().accent);
    view->updateCallback = [this](bool isOver) { viewModel->setMouseOver(isOver); };
    view->menuCallback = [this](const QMouseEvent* press) {
        if (!m_maskPreviewController.showMenu(press))
            showMenu(press);
    };
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(theme().margin, 0, theme().spacing, 0);
    columns->setSpacing(theme().spacing);
    addOutlet(columns, imageViewImageLayerPreview, "imageViewImageLayerPreview");
    columns->addWidget(m_maskPreviewController.view());
    addOutlet(columns, layerNameField, "layerNameField");
    addOutlet(columns, brushButton, "brushButton");
    addOutlet(columns, disableStateButton, "disableStateButton");
    return view;
}

void KXLayerViewController::configureUI()
{
    layerNameField->setFrame(false);
    layerNameField->setFont(kitFont(12));
    layerNameField->setDoubleClickToEdit(true);
    layerNameField->didEndEditing = [this](const QString& text) {
        const auto layer = viewModel->layer();
        if (!layer)
            return;
        if (const QString name = text.trimmed(); !name.isEmpty())
            layer->setName(name);
        showName();
    };
    for (KXButton* button : {brushButton, disableStateButton}) {
        button->setFlat(true);
        button->setFocusPolicy(Qt::NoFocus); // the keyboard leads from row to row
    }
    KXBrushToolSelectionController::prepareBrushButton(
        brushButton, [this] { return std::pair(viewModel->mainModel(), viewModel->layer()); });
    QObject::connect(disableStateButton, &QAbstractButton::clicked, disableStateButton,
        [this] { viewModel->enableButtonClick(); });
}

void KXLayerViewController::setLayer(const std::shared_ptr<KXDocument>& mainModel,
    const std::shared_ptr<KXLayer>& layer, bool isChosen)
{
    view();
    if (layer != viewModel->layer())
        layerNameField->setEditingEnabled(false); // it would name another one
    viewModel->setLayer(mainModel, layer, isChosen);
    m_maskPreviewController.setLayer(mainModel, layer);
}

void KXLayerViewController::editName() { layerNameField->setEditingEnabled(true); }

// ---- what it shows

void KXLayerViewController::reloadUI()
{
    if (!viewModel->layer())
        return;
    showColors();
    showName();
    showBrushButton();
    showStateButton();
    updateImageLayerPreview();
}

void KXLayerViewController::showColors()
{
    auto& background = static_cast<KXAbstractBackgroundView&>(*view());
    background.setProperty("selected", viewModel->isActive());
    background.setBackgroundColor(
        uiPropertiesColorForKey(viewModel->isActive() ? "KXLayerViewControllerActiveLayerColorKey"
                : viewModel->isSelected()             ? "KXLayerViewControllerSelectedLayerColorKey"
                                          : "KXLayerViewControllerInactiveLayerColorKey"));
    background.setBorderWidth(viewModel->isEdited() ? 1 : 0);
    QPalette name = layerNameField->palette();
    name.setColor(QPalette::Text, viewModel->isActive() ? QColor(Qt::white) : theme().text);
    layerNameField->setPalette(name);
}

void KXLayerViewController::showName()
{
    // The photograph keeps its name.
    layerNameField->setAttribute(Qt::WA_TransparentForMouseEvents, viewModel->isInitialLayer());
    if (!layerNameField->isEditing())
        layerNameField->setText(viewModel->layer()->name());
    view()->setAccessibleName(viewModel->layer()->name()); // else the row is called as its button
}

void KXLayerViewController::showBrushButton()
{
    brushButton->setChecked(viewModel->isEdited());
    brushButton->setVisible(!viewModel->isInitialLayer()
        && (viewModel->isEdited() || viewModel->isSelected() || viewModel->isMouseOver()));
}

void KXLayerViewController::showStateButton()
{
    const auto layer = viewModel->layer();
    const bool isShown = layer->isActive() && layer->isEnabled();
    disableStateButton->setPictogram(isShown ? "layer_on" : "layer_off");
    disableStateButton->setToolTip(localized(isShown ? "Hide Layer" : "Show Layer"));
    disableStateButton->setEnabled(layer->isActive());
    disableStateButton->setVisible(!viewModel->isInitialLayer()
        && (!isShown || viewModel->isSelected() || viewModel->isMouseOver()));
}

// From the stored picture of a layer to how it lies on the screen, in quarter turns.
static QTransform turnOfLayer(const KXLayer& layer, int orientation)
{
    const QTransform toCanvas = layer.affineTransform(); // y up
    const QTransform seen
        = QTransform(toCanvas.m11(), -toCanvas.m12(), -toCanvas.m21(), toCanvas.m22(), 0, 0)
        * uprightFromStored(orientation);
    const auto side = [](double value) { return value < 0 ? -1. : 1.; };
    if (std::abs(seen.m12()) > std::abs(seen.m11()))
        return {0, side(seen.m12()), side(seen.m21()), 0, 0, 0};
    return {side(seen.m11()), 0, 0, side(seen.m22()), 0, 0};
}

// Another one for each of the eight ways to lie.
static int numberOfTurn(const QTransform& turn)
{
    return (turn.m11() == 0) * 4 + (turn.m11() + turn.m12() < 0) * 2
        + (turn.m21() + turn.m22() < 0);
}

// The light of a scene takes a render, which fits it to a display.
static void makePreview(KXImageProcessor& processor, const KXLayer& layer, QSize box,
    const std::function<void(const KXImage::Ref& image)>& answer)
{
    if (!layer.source()->info().isSceneLight)
        layer.imageLayerPreviewFitToSize(box, answer);
    else
        processor.render({.picture = untouchedPicture(layer.source()),
                             .longestSide = std::max(box.width(), box.height()),
                             .content = Program::Photograph,
                             .lane = RenderLane::Background},
            [=](const RenderAnswer& render) { answer(render.image); });
}

void KXLayerViewController::updateImageLayerPreview()
{
    const auto layer = viewModel->layer();
    const auto source = layer->source();
    if (!source)
        return imageViewImageLayerPreview->showSign(
            properImageNamed(layer->isAdjustmentLayer() ? "adjustment_icon" : "custom_icon"));

    const auto processor = viewModel->mainModel()->imageProcessor();
    const QTransform turn = turnOfLayer(*layer, processor->orientation());
    const auto make = [=](QSize box, const ThumbnailView::Answer& answer) {
        const QSize stored = turn.m11() == 0 ? box.transposed() : box;
        makePreview(*processor, *layer, stored, [=](const KXImage::Ref& image) {
            answer(image ? image->CGImage().transformed(turn) : QImage());
        });
    };
    imageViewImageLayerPreview->showPictureOf(
        source, source->revision() * 8 + numberOfTurn(turn), make);
}
