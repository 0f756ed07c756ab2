#include "hosts/KXSPluginsInstallWindow.h"

#include "resources/KXSLocalization.h"
#include "resources/application.h"
#include "theme/theme.h"

#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

static QLabel* makeStatus()
{
    auto* status = new QLabel(localized("Not installed"));
    QPalette colors = status->palette();
    colors.setColor(QPalette::WindowText, theme().secondaryText);
    status->setPalette(colors);
    return status;
}

static QLabel* makeText(const QString& text)
{
    auto* label = new QLabel(text);
    label->setWordWrap(true);
    label->setFixedWidth(340);
    return label;
}

KXSPluginsInstallWindow::KXSPluginsInstallWindow()
{
    setWindowTitle(localized("Install Plugins"));
    QVBoxLayout* rows = addRows();
    rows->addWidget(makeText(localized("There is nothing to install: %1 is a plugin for these "
                                       "programs, and none of them runs on this system.")
                                 .arg(applicationName())));

    auto* hosts = new QFormLayout;
    hosts->setHorizontalSpacing(32);
    hosts->setVerticalSpacing(12);
    rows->addLayout(hosts);
    for (const char* host : {"Photoshop", "Lightroom", "Aperture", "Photoshop Elements"})
        hosts->addRow(host, makeStatus());

    rows->addWidget(makeText(localized("Filters of other makers are added while a picture is open: "
                                       "choose “Open Plugin...” in the menu “Plugins”.")));

    auto* buttons = new QDialogButtonBox;
    buttons->addButton(localized("Close"), QDialogButtonBox::AcceptRole);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    rows->addWidget(buttons);
}
