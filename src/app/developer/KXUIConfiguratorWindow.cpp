#include "developer/KXUIConfiguratorWindow.h"

#include "commands/KXUserInterfaceService.h"
#include "controls/formControls.h"

KXUIConfiguratorWindow::KXUIConfiguratorWindow()
{
    setWindowTitle("Rules");
    QVBoxLayout* rows = addRows();
    rows->addStrut(320);
    QPushButton *exportButton = formButton("Export"), *importButton = formButton("Import");
    rows->addWidget(inOneRow({exportButton, importButton}));
    rows->addWidget(outlet(messageLabel, "messageLabel", secondaryLabel()));
    messageLabel->setWordWrap(true);

    const auto connectTo = [this](QPushButton* button, void (KXUserInterfaceService::*action)()) {
        connect(button, &QPushButton::clicked, this, [=, this] {
            auto& rules = KXUserInterfaceService::sharedInstance();
            (rules.*action)();
            messageLabel->setText(rules.exportImportMessage());
        });
    };
    connectTo(exportButton, &KXUserInterfaceService::exportRules);
    connectTo(importButton, &KXUserInterfaceService::importRules);
}
