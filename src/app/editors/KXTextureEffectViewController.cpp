#include "editors/KXTextureEffectViewController.h"

#include "document/RWCommon.h"
#include "editors/KXFiltersVCFactory.h"
#include "picturefiles/KXImageUtils.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "time/threads.h"
#include "views/KXSSpinner.h"

#include <QFileInfo>

static const bool registered = KXFiltersVCFactory::registerFilterVC<KXTextureEffectViewController>(
    {"VQRLTextureOverlayEffect"});

static constexpr QSize sizeOfPreview(96, 64);
static constexpr double on = 10, off = 0; // of a switch

// ---- the view

QWidget* KXTextureEffectViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->setSpacing(2);
    auto* texture = new QHBoxLayout;
    texture->setSpacing(theme().margin);
    rows->addLayout(texture);

    addOutlet(texture, textureView, "textureView");
    textureView->setFixedSize(sizeOfPreview);
    textureView->setBackgroundColor(theme().field);
    textureView->setCornerRadius(theme().cornerRadius);
    progress = new KXSSpinner(textureView);
    progress->setObjectName("progress");
    progress->move((sizeOfPreview.width() - progress->sizeHint().width()) / 2,
        (sizeOfPreview.height() - progress->sizeHint().height()) / 2);

    auto* controls = new QVBoxLayout;
    texture->addLayout(controls, 1);
    auto* file = new QHBoxLayout;
    file->setSpacing(2);
    controls->addLayout(file);
    addOutlet(file, chooseTextureButton, "chooseTextureButton");
    chooseTextureButton->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    QObject::connect(
        chooseTextureButton, &QAbstractButton::clicked, view, [this] { onChooseTexture(); });
    file->setStretch(0, 1);
    addOutlet(file, removeButton, "removeButton");
    removeButton->setPictogram("option_close");
    removeButton->setToolTip(localized("Remove"));
    QObject::connect(removeButton, &QAbstractButton::clicked, view,
        [this] { m_file.remove(parameter("Texture")); });

    auto* switches = new QHBoxLayout;
    switches->setSpacing(2);
    controls->addLayout(switches);
    addSwitch(switches, keepAspectRatioButton, "keepAspectRatioButton", "crop_unlock",
        "Keep the Ratio", "KeepAspectRatio");
    keepAspectRatioButton->setPushedPictogram("crop_lock");
    addSwitch(switches, flipHButton, "flipHButton", "flip_h_icon", "Flip Horizontal", "FlipH");
    addSwitch(switches, flipVButton, "flipVButton", "flip_v_icon", "Flip Vertical", "FlipV");
    switches->addStretch();

    rows->addSpacing(theme().spacing);
    addContainer(rows, "Amount");
    addContainer(rows, "Zoom");
    return view;
}

void KXTextureEffectViewController::addSwitch(QLayout* row, KXButton*& button, const char* name,
    const char* picture, const char* toolTip, const char* identifier)
{
    addOutlet(row, button, name);
    button->setFlat(true);
    button->setCheckable(true);
    button->setPictogram(picture);
    button->setToolTip(localized(toolTip));
    button->setAccessibleName(button->toolTip());
    QObject::connect(button, &QAbstractButton::clicked, button, [this, identifier](bool isOn) {
        if (const auto changed = parameter(identifier))
            changed->setValue(isOn ? on : off);
    });
    m_switches.push_back({button, identifier});
}

std::shared_ptr<KXEffectParameter> KXTextureEffectViewController::parameter(
    const char* identifier) const
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    return effect ? effect->parameterWithIdentifier(identifier) : nullptr;
}

// ---- the effect

void KXTextureEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_file.cancel(); // it was for the former effect
    KXCustomEffectViewController::setViewModel(std::move(model));
}

void KXTextureEffectViewController::updateUI()
{
    const auto texture = parameter("Texture");
    if (!texture)
        return;
    for (const auto& [button, identifier] : m_switches)
        button->setChecked(int(parameter(identifier)->value()) != 0);
    const QString path = texture->path();
    chooseTextureButton->setText(
        path.isEmpty() ? localized("Choose Texture...") : QFileInfo(path).completeBaseName());
    chooseTextureButton->setToolTip(path);
    removeButton->setHidden(path.isEmpty());
    updateTextureImage();
}

void KXTextureEffectViewController::onChooseTexture()
{
    RWCommon::selectCustomTexture(
        view()->window(), m_guard([this, texture = parameter("Texture")](const QUrl& file) {
            if (!file.isEmpty() && texture == parameter("Texture"))
                m_file.use(file.toLocalFile(), texture, "Texture", view()->window());
        }));
}

// ---- the preview

// The document's own copy is read: the file itself may have gone.
void KXTextureEffectViewController::updateTextureImage()
{
    const QString file = parameter("Texture")->file();
    if (std::exchange(m_shownFile, file) == file)
        return showTexture();
    m_preview = {};
    showTexture();
    if (file.isEmpty())
        return progress->stopAnimation();
    progress->startAnimation();
    const int side = int(std::ceil(sizeOfPreview.width() * view()->devicePixelRatioF()));
    performBackgroundBlock([=] { return KXImageUtils::thumbCGImageWithPath(file, side); },
        m_guard([this, file](const KXImage::Ref& image) {
            if (file != m_shownFile)
                return; // a newer one is on its way
            progress->stopAnimation();
            m_preview = image ? image->CGImage() : QImage();
            showTexture();
        }));
}

void KXTextureEffectViewController::showTexture()
{
    const auto turn = QTransform::fromScale(
        flipHButton->isChecked() ? -1 : 1, flipVButton->isChecked() ? -1 : 1);
    const QImage seen = m_preview.transformed(turn);
    textureView->setBackgroundImage(m_preview.isNull() ? QIcon() : QIcon(QPixmap::fromImage(seen)));
}
