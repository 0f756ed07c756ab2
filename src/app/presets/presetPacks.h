#pragma once

#include <QUrl>

class QWidget;

void addCustomPresetPack(); // asks for a pack of looks

// Installs a pack of looks, and tells how that went.
void processPresetPackWithURL(const QUrl& url, QWidget* window);
