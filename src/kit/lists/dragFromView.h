#pragma once

#include <QByteArray>
#include <QPixmap>

class QWidget;

// Lets the user drag something to another place in this program; true when a view took it. The main
// loop runs meanwhile, so that everything may have changed when it returns, the view included.
bool dragFromView(QWidget* view, const QString& type, const QByteArray& data, const QPixmap& image);
