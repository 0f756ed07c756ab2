#include "retouch/resultLayer.h"

#include "layers/KXLayer.h"
#include "layers/TextureFile.h"
#include "pictures/Source.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

Result<std::shared_ptr<KXLayer>> layerWithPicture(PictureFile file, const QString& path)
{
    if (!path.isEmpty() && !writeTexture(file, path))
        return Failure{localized("The result can't be written to the disk.")};
    const auto state = std::make_shared<LayerState>(*KXLayer().snapshot());
    state->textureName = QFileInfo(path).fileName();
    state->source = Source::fromFile(std::move(file));
    return std::make_shared<KXLayer>(state);
}
