#pragma once

#include <QImage>

#include <memory>

class QPrinter;
class QWidget;

// Fills one page of the printer as far as the picture's shape allows it, with the same margin on
// all sides. False when the printer doesn't take it. (any thread)
bool printPicture(const QImage& picture, QPrinter& printer);

// Asks for a printer and prints.
void showPrintPanel(const QImage& picture, const QString& name, QWidget* window);
