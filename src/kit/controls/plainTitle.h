#pragma once

class QAbstractButton;
class QString;

// Shows a title as it is, and lets screen readers say it so. Titles come from data: "Black&White"
// must not take Alt+W.
void setPlainTitle(QAbstractButton* button, const QString& title);
