#include "processor/KXCoreInjectorService.h"
#include "processor/KXHDRImageProcessor.h"

// What the engine makes for those who ask for it by name.

template <class Class> static auto maker()
{
    return [](const QVariantMap&) { return std::make_shared<Class>(); };
}

static const bool bound = KXBaseInjectorService::bindProtocol<KXImageProcessor>(
                              "KXImageProcessorProtocol", maker<KXImageProcessor>())
    && KXBaseInjectorService::bindProtocol<KXImageProcessor>(
        "KXHDRImageProcessorProtocol", maker<KXHDRImageProcessor>())
    && KXBaseInjectorService::bindProtocol<KXHDRSettings>(
        "KXHDRSettingsProtocol", maker<KXHDRSettings>())
    && KXBaseInjectorService::bindProtocol<KXLayer>("KXLayerProtocol", maker<KXLayer>())
    && KXBaseInjectorService::bindProtocol<KXHistoryManager>(
        "KXHistoryManagerProtocol", maker<KXHistoryManager>())
    && KXBaseInjectorService::bindProtocol<KXHistoryManager>(
        "KXDamHistoryManagerProtocol", maker<KXHistoryManager>())
    && KXBaseInjectorService::bindProtocol<KXImage>("KXImageProtocol", [](const QVariantMap& with) {
           return KXImage::fromImage(with["NSImageKey"].value<QImage>());
       });
