#include "tools/transform/KXTransformSettings.h"

#include "history/KXHistoryManager.h"
#include "layers/KXLayer.h"

void KXTransformSettings::begin(const std::shared_ptr<KXLayer>& layer)
{
    m_transformLayer = layer;
    m_observers.add(kKXLayerDidChangeTransformNotification, layer, [this] { layerDidChange(); });
    m_frame.emplace(*layer);
    postNotificationName(KXTransformSettingsDidChangeNotification, this); // the strip may be there
}

QString KXTransformSettings::layerName() const
{
    return m_transformLayer ? m_transformLayer->name() : QString();
}

void KXTransformSettings::end()
{
    m_observers.clear();
    m_frame.reset();
    m_transformLayer = nullptr;
    m_gesture = {}; // a drag may be cut short
}

static bool liesTheSame(const TransformFrame& a, const TransformFrame& b)
{
    return a.affineTransform() == b.affineTransform();
}

void KXTransformSettings::setFrame(const TransformFrame& frame, const char* stepName)
{
    if (liesTheSame(frame, *m_frame))
        return;
    m_gesture.end(); // keys don't join this step
    m_transformLayer->historyManager()->registerHistoryWithActionName(stepName);
    apply(frame);
}

void KXTransformSettings::drag(
    const TransformFrame& frame, const char* stepName, bool isDrag, const QString& value)
{
    if (!m_frame || liesTheSame(frame, *m_frame))
        return;
    m_gesture.willChange(m_transformLayer->historyManager(), stepName, isDrag, value);
    apply(frame);
}

void KXTransformSettings::apply(const TransformFrame& frame)
{
    m_frame = frame;
    m_transformLayer->setAffineTransform(frame.affineTransform());
    postNotificationName(KXTransformSettingsDidChangeNotification, this);
}

// By a step of the history, or by a reset.
void KXTransformSettings::layerDidChange()
{
    if (m_transformLayer->snapshot()->affineTransform == m_frame->affineTransform())
        return;
    m_gesture.end(); // what follows is a step of its own
    m_frame.emplace(*m_transformLayer);
    postNotificationName(KXTransformSettingsDidChangeNotification, this);
}

void KXTransformSettings::reset()
{
    if (!m_frame)
        return;
    setLocked(false);
    m_transformLayer->resetAffineTransform();
}

void KXTransformSettings::setLocked(bool locked)
{
    if (std::exchange(m_locked, locked) != locked)
        postNotificationName(KXTransformSettingsDidChangeNotification, this);
}
