#pragma once

class QString;
class QWidget;

// The name of a view for screen readers: the first text in it.
QString spokenName(const QWidget* view);

// Lets screen readers call this view a dialog, though it is no window.
void speakAsDialog(QWidget* view);
