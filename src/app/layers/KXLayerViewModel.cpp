#include "layers/KXLayerViewModel.h"

#include "commands/KXUIReaction.h"

void KXLayerViewModel::setLayer(const std::shared_ptr<KXDocument>& mainModel,
    const std::shared_ptr<KXLayer>& layer, bool isChosen)
{
    m_mainModel = mainModel;
    m_layer = layer;
    m_isChosen = isChosen;
    m_observers.clear();
    const auto update = [this] { notifyAboutChanges(); };
    for (const char* name : {kKXImageProcessorActiveLayerDidChange,
             kKXImageProcessorEditedLayerDidChange, kKXImageProcessorImageOrientationDidChange})
        m_observers.add(name, imageProcessor(), update);
    for (const char* name : {kKXImageLayerEnableStateDidChange, kKXLayerDidChangeNameNotification,
             KXLayerDidAddTextureNotification, KXLayerDidDeleteTextureNotification,
             kKXLayerDidChangeTransformNotification, kKXLayerDidConfigureWithImageNotification})
        m_observers.add(name, layer, update);
    notifyAboutChanges();
}

std::shared_ptr<KXImageProcessor> KXLayerViewModel::imageProcessor() const
{
    return m_mainModel ? m_mainModel->imageProcessor() : nullptr;
}

bool KXLayerViewModel::isActive() const
{
    return m_layer && imageProcessor() && imageProcessor()->activeLayer() == layer();
}

bool KXLayerViewModel::isEdited() const
{
    return m_layer && imageProcessor() && imageProcessor()->editedLayer() == layer();
}

bool KXLayerViewModel::isInitialLayer() const
{
    return m_layer && imageProcessor() && imageProcessor()->initialLayer() == layer();
}

void KXLayerViewModel::setMouseOver(bool isOver)
{
    if (isOver == m_isMouseOver)
        return;
    m_isMouseOver = isOver;
    notifyAboutChanges();
}

void KXLayerViewModel::enableButtonClick()
{
    if (m_mainModel && m_layer)
        KXUIReaction(*m_mainModel).reactionMark(KXUIIdLayerDisable, QVariant::fromValue(layer()));
}
