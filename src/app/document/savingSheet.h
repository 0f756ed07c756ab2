#pragma once

#include <memory>

class QString;
class QWidget;

// Covers the window while a document is written. Whoever wants to close documents waits for it.
std::shared_ptr<void> savingSheet(QWidget* window, const QString& title);
bool isSaving();
