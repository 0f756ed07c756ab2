#pragma once

#include <QString>

#include <memory>

class KXEffectParameter;
class KXHistoryManager;

// Makes a drag one step of the history, however many values it passes, and the next drag another
// one. Keys that follow each other quickly share a step too.
class HistoryGesture {
public:
    // Before each change. The value is the new one as the control shows it, for the list of steps.
    // Without a history nothing is kept.
    void willChange(KXEffectParameter& parameter, const QString& stepName, bool isDrag,
        const QString& value = {});
    void willChange(const std::shared_ptr<KXHistoryManager>& history, const QString& stepName,
        bool isDrag, const QString& value = {});
    void end(); // the control was let go

private:
    bool m_isDrag = false;
    double m_joinsUntil = 0; // changes until then belong to the step
    qint64 m_level = 0; // of the step
};
