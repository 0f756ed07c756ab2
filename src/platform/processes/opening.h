#pragma once

#include <QString>

// Hand something to the desktop. What is empty, invalid or missing opens nothing.
void openLink(const QString& link); // in the browser
void openFile(const QString& path); // with its program; a folder in the file manager
void selectFile(const QString& path); // shown in its folder
