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

KXSPluginsInstallWindow::KXSPluginsInstallWindow()
{
    setWindowTitle(localized("Install Plug-ins"));
    QVBoxLayout* rows = addRows();
    auto* explanation
        = new QLabel(localized("%1 can edit pictures for these programs where they are installed.")
                         .arg(applicationName()));
    explanation->setWordWrap(true);
    explanation->setFixedWidth(340);
    rows->addWidget(explanation);

    auto* hosts = new QFormLayout;
    hosts->setHorizontalSpacing(32);
    hosts->setVerticalSpacing(12);
    rows->addLayout(hosts);
    for (const char* host : {"Photoshop", "Lightroom", "Aperture", "Photoshop Elements"})
        hosts->addRow(host, makeStatus());

    auto* buttons = new QDialogButtonBox;
    buttons->addButton(localized("Close"), QDialogButtonBox::AcceptRole);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    rows->addWidget(buttons);
}
