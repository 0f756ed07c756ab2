#pragma once

#include "sheets/KXProgressWindow.h"

class KXProgressBarProtocol;

// Posted with the window when its first progress sheet begins and after its last one has ended, and
// also when an end is asked for a window without one, so that whoever waits for it goes on. If the
// window ends before the work, the end is posted then.
inline constexpr char KXProgressStartProgressForWindow[] = "KXProgressStartProgressForWindow";
inline constexpr char KXProgressEndProgressForWindow[] = "KXProgressEndProgressForWindow";

// Blocks windows with a sheet while long work goes on. Each begin wants its end: a window is free
// when all of its works have ended, and shows the latest of them that hasn't. Clicks and keys are
// held off at once; what one sees follows after a moment, so that short work doesn't flash.
class KXProgress {
public:
    // A busy sheet. Titles are keys of localized texts.
    static void beginProgressForWindow(
        QWidget* window, const QString& title = {}, bool animated = true);
    static void beginProgressWithPercentsForWindow(QWidget* window, const QString& title = {});
    // Ends by itself when all items are counted.
    static void beginProgressWithItemsCount(
        qint64 count, QWidget* forWindow, const QString& title, std::function<void()> cancel = {});
    static void beginProgressWindow(
        KXProgressWindow* sheet, QWidget* forWindow, bool animated = true); // takes it over

    static void endProgressForWindow(QWidget* window, bool animated = true);
    // The same for work that may end in many ways: the sheet ends with the last copy of this.
    static std::shared_ptr<void> progressHold(
        QWidget* window, const QString& title, std::function<void()> cancel = {});
    static bool isProgressActive(QWidget* window);

    // These do nothing where no sheet of the right kind is shown.
    static void setTitle(const QString& title, QWidget* forWindow);
    static void setProgress(double progress, QWidget* forWindow);
    static void setPercentsHidden(bool isHidden, QWidget* forWindow);
    static void forceHangAnimationForWindow(QWidget* window);
    static void incrementCounterForWindow(QWidget* window);

    // The latest sheet of this class; null without one.
    template <class Sheet> static Sheet* progressWindowForWindow(QWidget* window)
    {
        for (KXProgressWindow* sheet : progressWindows(window)) {
            if (auto* found = dynamic_cast<Sheet*>(sheet))
                return found;
        }
        return nullptr;
    }

    // Bars elsewhere that show work which blocks nothing. They rest while a sheet is up. (any
    // thread)
    static void registerBackgroundProgressBar(KXProgressBarProtocol* bar);
    static void beginBackgroundProgress();
    static void endBackgroundProgress();
    static void setBackgroundProgress(double progress);
    static bool isBackgroundProgressActive();

    // Lets the bars creep on by this amount in all, a tenth of what is left at each step, until it
    // is stopped. (any thread)
    static void setSimulativeEndlessBackgroundProgress(double amount, double withTimeInSec);
    static void prepareForSimulativeBackgroudProgress(); // after a stop
    static void stopSimulativeBackgroundProgress();

private:
    static QList<KXProgressWindow*> progressWindows(QWidget* window); // the latest first
};

// Counts work on any thread; the background bars follow in steps of one percent.
void KXProgressUpdate(qint64 delta);
void KXProgressReset();
void KXProgressSetMax(qint64 maximum);
qint64 KXProgressGet();
qint64 KXProgressGetMax();
