#pragma once

#include <QMenu>

// Opens files, also those of the last times, and ends the program.
class FileMenu : public QMenu {
public:
    explicit FileMenu(QWidget* window);

private:
    void fillRecentFiles(QMenu* menu);
};
