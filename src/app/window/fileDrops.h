#pragma once

class QWidget;

// Lets a view open the files that are dropped on it.
void addFileDrops(QWidget* view);
