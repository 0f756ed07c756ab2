#pragma once

#include "editors/HistoryGesture.h"
#include "notifications/KXObservers.h"
#include "tools/transform/TransformFrame.h"

inline constexpr char KXTransformSettingsDidChangeNotification[]
    = "KXTransformSettingsDidChangeNotification"; // object: the settings

// The layer that a document's free transform tool works on, and how it lies. Tool and strip both
// change it here.
class KXTransformSettings {
public:
    void begin(const std::shared_ptr<KXLayer>& layer); // the tool is in use from now on
    void end();

    const std::optional<TransformFrame>& frame() const { return m_frame; } // while it is in use
    QString layerName() const;

    // Each a step of the history. A drag is one as a whole, and so are keys that follow quickly.
    template <class Change> void change(const char* stepName, Change change)
    {
        if (!m_frame)
            return;
        TransformFrame frame = *m_frame;
        change(frame);
        setFrame(frame, stepName);
    }
    void drag(const TransformFrame& frame, const char* stepName, bool isDrag = true,
        const QString& value = {}); // as HistoryGesture wants it
    void endDrag() { m_gesture.end(); }
    void reset(); // the layer lies as when it came, and its sides are free

    bool isLocked() const { return m_locked; } // the sides keep their ratio
    void setLocked(bool locked);

private:
    void setFrame(const TransformFrame& frame, const char* stepName);
    void apply(const TransformFrame& frame);
    void layerDidChange();

    std::shared_ptr<KXLayer> m_transformLayer;
    std::optional<TransformFrame> m_frame;
    bool m_locked = false; // also for the next layer
    HistoryGesture m_gesture;
    KXObservers m_observers;
};
