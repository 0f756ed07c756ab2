#pragma once

class QString;
class QWidget;

// The first text in a view is what screen readers call it.
QString spokenName(const QWidget* view);

// They call this view, which is no window of its own, a dialog. Said when it is made.
void speakAsDialog(QWidget* view);
