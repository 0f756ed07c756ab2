#include "document/savingSheet.h"

#include "sheets/KXProgress.h"

static std::weak_ptr<void> latest;

std::shared_ptr<void> savingSheet(QWidget* window, const QString& title)
{
    const auto sheet = KXProgress::progressHold(window, title);
    latest = sheet;
    return sheet;
}

bool isSaving() { return !latest.expired(); }
