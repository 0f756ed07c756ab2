#include "merge/KXHDROptionsController.h"

#include "document/RWCommon.h"
#include "menus/styles.h"
#include "merge/KXHDRMergeSettingsController.h"
#include "picturefiles/PictureHeader.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "time/threads.h"

KXHDROptionsController::KXHDROptionsController()
    : m_hdrSettingsModel(KXHDRSettings::settingsForNextMerge(0))
{
}

QWidget* KXHDROptionsController::makeView()
{
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins({});
    columns->setSpacing(theme().spacing);
    addOutlet(columns, alignmentButton, "alignmentButton");
    addOutlet(columns, optionsButton, "optionsButton");

    for (KXButton* button : {alignmentButton, optionsButton}) {
        button->setFont(kitFont(13));
        button->setCheckable(true);
    }
    alignmentButton->setText(localized("Alignment"));
    alignmentButton->setToolTip(localized("For exposures that were taken without a tripod"));
    alignmentButton->setChecked(m_hdrSettingsModel->alignment);
    QObject::connect(
        alignmentButton, &QAbstractButton::clicked, view, [this] { onAlignmentButton(); });

    optionsButton->setText(localized("Options"));
    optionsButton->setPictogram("arrow_small");
    optionsButton->setPictogramPosition(KXButton::Right);
    QObject::connect(optionsButton, &QAbstractButton::clicked, view, [this] { onOptionButton(); });
    return view;
}

void KXHDROptionsController::setExposures(const QList<Exposure>& exposures)
{
    const bool areTheSame
        = std::ranges::equal(m_exposures, exposures, {}, &Exposure::url, &Exposure::url);
    m_exposures = exposures;
    if (areTheSame) // the user may have chosen a reference among them
        return;

    m_hdrSettingsModel->ghostRefImageIdx = middlePlace(exposures.size());
    view();
    closePopover(); // with its list of the former exposures
    alignmentButton->setVisible(exposures.size() > 1);
    findIsRaw();
}

void KXHDROptionsController::findIsRaw()
{
    if (m_exposures.isEmpty())
        return;
    const QString path = m_exposures.front().url.toLocalFile();
    performBackgroundBlock([=] { return RWCommon::isRawImage(path); },
        m_guard([this](bool isRaw) { m_isRaw = isRaw; }));
}

void KXHDROptionsController::onAlignmentButton()
{
    m_hdrSettingsModel->alignment = alignmentButton->isChecked();
    m_hdrSettingsModel->store();
}

void KXHDROptionsController::onOptionButton()
{
    if (m_popoverController)
        return closePopover();
    m_popoverController = std::make_unique<KXSuperPopoverController>(
        std::make_shared<KXHDRMergeSettingsController>(m_exposures, m_isRaw, m_hdrSettingsModel),
        view()->window());
    m_popoverController->settings = popoverWithApplicationStyleSettings();
    m_popoverController->closeCallback = m_guard([this] { closePopover(); });
    m_popoverController->presentPopoverFromRect(optionsButton->rect(), optionsButton, 16);
}

void KXHDROptionsController::closePopover()
{
    optionsButton->setChecked(false);
    if (const auto popover = std::move(m_popoverController))
        popover->forceClosePopover();
}
