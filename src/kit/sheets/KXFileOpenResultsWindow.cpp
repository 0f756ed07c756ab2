/*
 * Builds a dialog that lists the names of files that couldn't be opened, under a text that says
 * why. The constructor fills the list once, and the OK button accepts the dialog.
 */
#include "sheets/KXFileOpenResultsWindow.h"

#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "theme/theme.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QVBoxLayout>

static QLabel* makeHeader()
{
    // The name is put in after the translation, so the text that is looked up still contains its
    // placeholder.
    auto* header = new QLabel(localized("The following files cannot be opened by %1. They may be "
                                        "damaged or be smaller than 50x50 pixels.")
                                  .arg(KXServiceUtils::applicationName()));
    header->setWordWrap(true);
    return header;
}

static QListWidget* makeList(const QStringList& names)
{
    auto* list = new QListWidget;
    list->setObjectName("outlineView");
    list->addItems(names);
    list->setSelectionMode(QAbstractItemView::NoSelection);
    list->setTextElideMode(Qt::ElideMiddle); // the ends of file names tell them apart
    // A name too wide for the list is shortened, not scrolled to.
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    return list;
}

KXFileOpenResultsWindow::KXFileOpenResultsWindow(const QStringList& names)
    : contentNames(names)
{
    setWindowTitle(localized("File Open Results"));
    setWindowModality(Qt::ApplicationModal);
    resize(420, 300);

    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    // The layout gives the header, the list and the buttons this dialog as their parent, which
    // deletes them with it.
    auto* rows = new QVBoxLayout(this);
    rows->setSpacing(theme().margin);
    rows->addWidget(makeHeader());
    rows->addWidget(makeList(contentNames));
    rows->addWidget(buttons);
    // Otherwise the list could take the focus; this way the keyboard can close the dialog at once.
    buttons->button(QDialogButtonBox::Ok)->setFocus();
}
