#include "document/KXDocumentController.h"
#include "tables/commands.h"

static void openDocument(KXDocument&, const QVariant&)
{
    KXDocumentController::sharedDocumentController()->openDocument();
}

static bool canOpenDocument(KXDocument&, const QVariant&)
{
    const auto* controller = KXDocumentController::sharedDocumentController();
    return controller && controller->canOpenDocument();
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdOpenDocument), .title = "Open Images...", .keys = {control('o')},
        .reaction = openDocument, .isPossible = canOpenDocument},
});
