#pragma once

#include <QUrl>

class QWidget;

bool isLookFile(const QUrl& url); // a look, or a pack of them

// Adds what these files hold to the user's looks, and tells which one can't be read. The first one
// says what all are: a pack comes alone, looks come together.
void importLooks(const QList<QUrl>& urls, QWidget* window);
