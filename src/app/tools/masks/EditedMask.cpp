#include "tools/masks/EditedMask.h"

#include "commands/notifications.h"
#include "document/KXDocument.h"
#include "layers/KXMask.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"

EditedMask::EditedMask(const Canvas& canvas, const char* resetName)
    : m_canvas(canvas)
    , m_picture(canvas.document->imageProcessor())
    , m_resetName(resetName)
    , m_red(canvas, m_picture)
{
    if (!m_picture->editedLayer() && m_picture->canEditLayer(m_picture->activeLayer()))
        m_picture->setEditedLayer(m_picture->activeLayer());
    takeLayer();

    m_observers.add(kKXImageProcessorEditedLayerWillChange, m_picture, [this] { applyGradient(); });
    m_observers.add(kKXImageProcessorEditedLayerDidChange, m_picture, [this] { takeLayer(); });
    m_observers.add(
        kKXImageProcessorMaskVisibilityDidChange, m_picture, [this] { m_red.update(); });
    m_observers.add(
        kKXResetToInitialMaskNotification, canvas.document->appState(), [this] { reset(); });
}

EditedMask::~EditedMask()
{
    m_observers.clear();
    m_maskObservers.clear();
    applyGradient();
    if (m_mask)
        m_mask->finishDrawing();
    if (!belongsTo(m_canvas.document->appState()->toMode(), ModeFamily::Mask))
        m_picture->setEditedLayer(nullptr);
}

void EditedMask::takeLayer()
{
    m_layer = m_picture->editedLayer();
    m_mask = m_layer ? m_layer->mask() : nullptr;
    if (m_mask)
        m_mask->finishDrawing(); // the history may have brought back what an earlier tool had open
    m_initialMask = m_layer ? m_layer->getMask() : nullptr;
    m_maskObservers.clear();
    if (m_mask)
        m_maskObservers.add(kKXLayerMaskDidChangeNotification, m_mask, [this] { changed(); });
    else // not at once: the tool may be on its way in or out, or the history restores a step
        m_end.start(0, [state = m_canvas.document->appState()] {
            state->transitStartWithRelease(KXModeHand);
        });
    changed();
}

void EditedMask::applyGradient()
{
    if (!m_mask || !m_mask->hasOpenGradient())
        return;
    m_mask->applyGradient();
    KXEditImageScreenAction::gradientMaskApplied().fire();
}

void EditedMask::changed()
{
    m_red.update();
    if (didChange)
        didChange();
}

void EditedMask::reset()
{
    if (!m_mask)
        return;
    if (m_mask->hasOpenGradient())
        KXEditImageScreenAction::gradientMaskCancelled().fire();
    m_mask->finishDrawing(); // a step before, so that Undo leads back to it
    if (m_mask->isSameAs(*m_initialMask))
        return;
    m_canvas.document->historyManager()->registerHistoryWithActionName(
        localized(m_resetName).replace("%1", layerName()));
    m_layer->applyMask(m_initialMask);
}

void resetMask(KXDocument& document)
{
    postNotificationName(kKXResetToInitialMaskNotification, document.appState());
}
