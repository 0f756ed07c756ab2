#pragma once

#include <QStringList>

#include <optional>

class QFileDialog;
class QLineEdit;
struct KXFilePanel;

// What is chosen in a file panel, unless it names a new file: what is marked, or what is typed.
// Both live as long as the panel.
class FileChoice {
public:
    FileChoice(const QFileDialog& dialog, const KXFilePanel& panel);

    // After each change of the marks: the name field tells them, but a name that is typed stays.
    void nameMarks();

    // Both are empty when a name fits nothing.
    QStringList toOpen() const; // files, with folders where the panel takes both; or one folder
    QStringList foldersToAdd() const; // without any, the one that is shown

    QString pathOf(QString name) const; // as it is typed

private:
    struct Items;
    Items items() const;
    QStringList markedPaths() const;
    QStringList shownFolder() const;
    QLineEdit* nameField() const;

    const QFileDialog& m_dialog;
    const KXFilePanel& m_panel;
    std::optional<QString> m_markedNames; // as the name field tells the marks; none once one types
};
