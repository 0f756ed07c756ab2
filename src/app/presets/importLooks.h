#pragma once

#include <QStringList>

#include <functional>

class QUrl;
class QWidget;

// Looks from outside, also those of Lyrafen 2017. A sheet shows the work, and a message names what
// can't be read.

void addCustomPresetPack(QWidget* window); // asks for a pack of looks
void processPresetPackWithURL(const QUrl& url, QWidget* window);

void askForLooks(QWidget* window); // for files and folders
// A folder stands for the looks in it.
void importLooks(
    const QStringList& paths, QWidget* window, std::function<void()> whenAllCame = [] { });

// For files that come unasked. The first one tells what all are meant for: a pack, which comes in
// alone, or single looks. Everything else is passed over.
bool isLook(const QUrl& url); // or a pack of them
void openLooks(const QStringList& paths, QWidget* window);

QStringList importedLyr2017Looks(); // files that have become looks, the latest first
