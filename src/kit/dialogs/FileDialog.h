#pragma once

#include "basics/KXGuard.h"
#include "dialogs/FileChoice.h"
#include "dialogs/FileThumbnails.h"
#include "dialogs/KXDialogs.h"

#include <QFileDialog>
#include <QPointer>

class QLineEdit;
class QPushButton;

// Asks for what a KXFilePanel describes and puts the answer there. A folder whose name ends with an
// allowed type is a document: it is chosen like a file, never entered. Other packages are hidden.
class FileDialog : public QFileDialog {
public:
    FileDialog(std::shared_ptr<KXFilePanel> panel, ThumbnailReader reader, QWidget* window);
    ~FileDialog() override; // gives the accessory view back

    void accept() override;
    void done(int result) override;

protected:
    bool eventFilter(QObject* view, QEvent* event) override;

private:
    void configureMode();
    void arrangeFiles(ThumbnailReader reader);
    void configureButtons();
    void arrangeRows();
    void arrangeColumns();
    void arrangeThumbnails();
    void showFirstFolder();

    void typesDidChange();
    void proposeName(const QDir& folder);
    void showName(const QString& name);
    QString extension() const; // with its dot; empty where any will do
    QString withOneExtension(const QString& name) const;
    void nameDidEdit(const QString& name);
    void updateButtons();
    void directoryDidEnter(const QString& path);
    void acceptNewFile();
    void askToReplace(const QString& path);
    void refuse(const QFileInfo& folder);
    void answer(const QStringList& paths);

    const std::shared_ptr<KXFilePanel> m_panel;
    const QPointer<QWidget> m_accessoryView;
    FileChoice m_choice;
    QLineEdit* m_nameField = nullptr;
    QPushButton *m_acceptButton = nullptr, *m_addButton = nullptr; // the second one may be missing
    QStringList m_types; // those whose extension the name field may show
    QString m_proposedName; // until the user writes another one
    KXGuard m_guard;
};
