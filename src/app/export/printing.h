#pragma once

#include <QImage>

#include <functional>

class QPrinter;
class QWidget;

// Fills one page of the printer as far as the picture's shape allows it, with the same margin on
// all sides. False when the printer doesn't take it. (any thread)
bool printPicture(const QImage& picture, QPrinter& printer);

// Asks for a printer, prints, and calls when the picture has gone there. A failure is told here.
void showPrintPanel(
    const QImage& picture, const QString& name, QWidget* window, std::function<void()> didPrint);
