#include "tools/crop/KXCropModeViewController.h"

#include "tools/crop/KXCropModeSettings.h"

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
