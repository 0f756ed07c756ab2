#pragma once

#include "basics/KXGuard.h"
#include "document/KXModeService.h"
#include "notifications/Notice.h"
#include "tables/modes.h"

#include <memory>

struct Transit {
    quint64 fromMode = 0, currentMode = 0, toMode = 0;
};

// Posted by the machine as its steps run.
inline constexpr Notice<Transit> kKXTransitStartNotification{"kKXTransitStartNotification"};
inline constexpr Notice<bool> kKXTransitChangeCheckNotification{
    "kKXTransitChangeCheckNotification"}; // true: keep what was done in the mode
inline constexpr Notice<Transit> kKXTransitHideSubbarNotification{
    "kKXTransitHideSubbarNotification"};
inline constexpr Notice<Transit> kKXTransitPreEscapeNotification{"kKXTransitPreEscapeNotification"};
inline constexpr Notice<Transit> kKXTransitPostEscapeNotification{
    "kKXTransitPostEscapeNotification"};
inline constexpr Notice<Transit> kKXTransitPreEnterNotification{"kKXTransitPreEnterNotification"};
inline constexpr Notice<Transit> kKXTransitPostEnterNotification{"kKXTransitPostEnterNotification"};
inline constexpr Notice<Transit> kKXTransitEndNotification{"kKXTransitEndNotification"};
inline constexpr Notice<Transit> kKXForceShowSubbar{
    "kKXForceShowSubbar"}; // instead of the end, after a cancel

// Moves a document from mode to mode, step by step. Whoever has work to do at a step observes its
// notification and holds the transit until the work is done; the next step runs inside the call
// that gives back the last hold.
class KXModeMachine : public std::enable_shared_from_this<KXModeMachine> {
public:
    virtual ~KXModeMachine() = default;

    quint64 currentMode() const { return m_currentMode; } // KXModeTransit while steps run
    quint64 fromMode() const { return m_fromMode; }
    quint64 toMode() const { return m_toMode; }
    bool isCurrentMode(const QList<quint64>& modes) const { return modes.contains(m_currentMode); }
    bool isFromMode(const QList<quint64>& modes) const { return modes.contains(m_fromMode); }
    bool isToMode(const QList<quint64>& modes) const { return modes.contains(m_toMode); }
    const KXModeService& modeService() const { return m_modeService; }

    // Ignored, with false, while a transit runs and to the mode that is current already, unless
    // that is an effect's. Else the caller has a hold, which it gives back with transitRelease().
    [[nodiscard]] bool transitStart(quint64 mode);
    bool transitStartWithRelease(quint64 mode); // for callers with nothing to do themselves
    bool transitRevert(); // to the hand
    void transitCancel(); // back to the old mode as soon as nobody holds the transit

    // Outside a transit these do nothing.
    void transitRetain();
    void transitRelease();
    std::shared_ptr<void> transitHold(); // a hold that is given back with the last copy of it

    // A tool's Apply or Cancel: returns to the hand and hands the choice to the change check.
    void onSubbarApplyOrCancel(bool apply);
    bool isApplyingModeChanges() const { return m_needApply; }

protected:
    virtual void saveAdjustersPresetsMode() { } // the old mode is still current
    virtual void restoreAdjustersPresets() { } // the old mode has been left
    virtual void transitDidEnd(quint64 /*fromMode*/) { }

private:
    void runSteps();
    void runStep(int step);
    void changeCheck();
    void transitEnd();
    void rollBack();
    void transitNotification(const Notice<Transit>& notice);

    quint64 m_currentMode = 0;
    quint64 m_fromMode = 0;
    quint64 m_toMode = 0;
    KXModeService m_modeService;

    int m_transitStep = 0; // the last one that began
    int m_transitCount = 0; // holds
    bool m_isPosting = false; // a hold given back during a post must not start the next step
    bool m_needApply = true;
    bool m_needCancel = false;
    KXGuard m_guard;
};
