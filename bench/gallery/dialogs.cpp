// The questions of `KXDialogs`; each opens over the page.

#include "pages.h"

#include "dialogs/KXDialogs.h"

#include <QPushButton>
#include <QVBoxLayout>

static void openDialog(QWidget* page, const QString& name)
{
    KXDialogs& dialogs = KXDialogs::shared();
    if (name == "alert") {
        const KXAlert question{.messageText = "Do you want to keep the changes to “Evening.lyra”?",
            .informativeText = "They are lost when you close the picture without saving.",
            .buttons = {"Save", "Cancel", "Don't Save"},
            .suppressionTitle = "Don't ask again"};
        dialogs.alert(question, page, [](const KXAlertAnswer&) {});
    } else if (name == "file") {
        const auto panel = std::make_shared<KXFilePanel>();
        panel->directory = "/usr/share";
        dialogs.filePanel(panel, page, [](bool) {});
    } else if (name == "save") {
        const auto panel = std::make_shared<KXFilePanel>();
        panel->saves = true;
        panel->directory = "/usr/share";
        panel->nameFieldString = "Evening";
        panel->allowedFileTypes = {"jpg"};
        dialogs.filePanel(panel, page, [](bool) {});
    } else if (name == "color") {
        dialogs.colorPanel(QColor("#4A90D9"), page, [](const QColor&) {});
    }
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    QList<QWidget*> buttons;
    for (const char* name : {"alert", "file", "save", "color"}) {
        buttons << new QPushButton(name);
        QObject::connect(static_cast<QPushButton*>(buttons.last()), &QPushButton::clicked, page,
            [=] { openDialog(page, name); });
    }
    auto* rows = new QVBoxLayout(page);
    rows->addWidget(galleryGroup("Dialogs", buttons), 0, Qt::AlignLeft);
    rows->addStretch();
    return page;
}

static const bool isAdded = addGalleryPage({"Dialogs", makePage, openDialog});
