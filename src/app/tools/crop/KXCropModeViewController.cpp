#include "tools/crop/KXCropModeViewController.h"

#include "commands/KXUIReaction.h"
#include "resources/KXSLocalization.h"
#include "tools/crop/KXCropModeSettings.h"

QWidget* KXCropModeViewController::makeView()
{
    auto* view = new QWidget;
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins({});
    addOutlet(row, sizeLabel, "sizeLabel");
    row->addStretch();
    const auto add = [&](KXButton*& button, const char* name, const char* title, auto action) {
        addOutlet(row, button, name)->setText(localized(title));
        QObject::connect(button, &QAbstractButton::clicked, view, action);
    };
    add(resetButton, "resetButton", "Reset",
        [this] { mainModel->reaction()->reactionMark(KXUIIdResetReaction); });
    add(cancelButton, "cancelButton", "Cancel",
        [this] { mainModel->appState()->onSubbarApplyOrCancel(false); });
    add(applyButton, "applyButton", "Apply",
        [this] { mainModel->appState()->onSubbarApplyOrCancel(true); });
    return view;
}

std::vector<KXNotificationObserver> KXCropModeViewController::notificationObserversForMainModel()
{
    return {{KXCropDescParamDidChangeNotification,
        mainModel->appState()->settings<KXCropModeSettings>(), [this] { update(); }}};
}

void KXCropModeViewController::update()
{
    const auto* settings = mainModel->appState()->settings<KXCropModeSettings>();
    if (!settings->cropDescription || !isViewLoaded())
        return;
    const QSizeF stored = settings->cropDescription->cropRect().size();
    const bool isTurned = mainModel->imageProcessor()->orientation() > 4;
    const QSizeF seen = isTurned ? stored.transposed() : stored;
    sizeLabel->setText(QString("%1 × %2").arg(seen.width()).arg(seen.height()));
}
