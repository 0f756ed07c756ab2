#include "sheets/KXProgress.h"

#include "notifications/KXNotification.h"
#include "sheets/WindowProgress.h"

static KXProgressWithPercentsWindow* busySheet(const QString& title)
{
    auto* sheet = new KXProgressWithPercentsWindow(title);
    sheet->setProgress(1);
    sheet->setShowPercents(false);
    sheet->forceHangAnimation();
    return sheet;
}

void KXProgress::beginProgressForWindow(QWidget* window, const QString& title, bool animated)
{
    beginProgressWindow(busySheet(title), window, animated);
}

std::shared_ptr<void> KXProgress::progressHold(
    QWidget* window, const QString& title, std::function<void()> cancel)
{
    auto* sheet = busySheet(title);
    if (cancel)
        sheet->setCancelBlock(std::move(cancel));
    beginProgressWindow(sheet, window);
    return {nullptr, [sheet, owner = QPointer(window)](void*) {
                auto* progress = owner ? WindowProgress::ofWindow(owner) : nullptr;
                if (progress && progress->works().contains(sheet))
                    progress->remove(sheet);
            }};
}

void KXProgress::beginProgressWithPercentsForWindow(QWidget* window, const QString& title)
{
    beginProgressWindow(new KXProgressWithPercentsWindow(title), window);
}

void KXProgress::beginProgressWithItemsCount(
    qint64 count, QWidget* window, const QString& title, std::function<void()> cancel)
{
    auto* sheet = new KXProgressWithCounterWindow(title);
    sheet->setCounterMaxValue(count);
    if (cancel)
        sheet->setCancelBlock(std::move(cancel));
    beginProgressWindow(sheet, window);
}

void KXProgress::beginProgressWindow(KXProgressWindow* sheet, QWidget* window, bool animated)
{
    if (!sheet || !window) {
        delete sheet;
        return;
    }
    if (auto* progress = WindowProgress::ofWindow(window)) {
        progress->add(sheet);
        return;
    }
    endBackgroundProgress();
    (new WindowProgress(window, animated))->add(sheet);
    postNotificationName(KXProgressStartProgressForWindow, window->window());
}

void KXProgress::endProgressForWindow(QWidget* window, bool)
{
    if (auto* progress = WindowProgress::ofWindow(window))
        progress->remove(progress->works().first());
    else
        postNotificationName(KXProgressEndProgressForWindow, window ? window->window() : nullptr);
}

bool KXProgress::isProgressActive(QWidget* window) { return WindowProgress::ofWindow(window); }

void KXProgress::setTitle(const QString& title, QWidget* window)
{
    if (auto* sheet = progressWindowForWindow<KXProgressWithPercentsWindow>(window))
        sheet->setProgressTitle(title);
}

void KXProgress::setProgress(double progress, QWidget* window)
{
    if (auto* sheet = progressWindowForWindow<KXProgressWithPercentsWindow>(window))
        sheet->setProgress(progress);
}

void KXProgress::setPercentsHidden(bool isHidden, QWidget* window)
{
    if (auto* sheet = progressWindowForWindow<KXProgressWithPercentsWindow>(window))
        sheet->setShowPercents(!isHidden);
}

void KXProgress::forceHangAnimationForWindow(QWidget* window)
{
    if (auto* sheet = progressWindowForWindow<KXProgressWithPercentsWindow>(window))
        sheet->forceHangAnimation();
}

void KXProgress::incrementCounterForWindow(QWidget* window)
{
    auto* sheet = progressWindowForWindow<KXProgressWithCounterWindow>(window);
    if (!sheet)
        return;
    sheet->incrementCounter();
    if (sheet->didReachCountMaxValue())
        WindowProgress::ofWindow(window)->remove(sheet);
}

QList<KXProgressWindow*> KXProgress::progressWindows(QWidget* window)
{
    const auto* progress = WindowProgress::ofWindow(window);
    return progress ? progress->works() : QList<KXProgressWindow*>();
}
