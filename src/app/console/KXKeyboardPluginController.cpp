#include "console/KXKeyboardPluginController.h"

#include "commands/KXUserInterfaceService.h"
#include "console/KXPluginCommand.h"
#include "defaults/KXUserDefaults.h"
#include "document/KXDocument.h"
#include "sheets/KXSheet.h"
#include "tables/KXMode.h"
#include "time/KXDelayedCall.h"
#include "window/KXWindowController.h"

#include <QApplication>
#include <QJsonDocument>
#include <QJsonObject>

static constexpr double secondsUntilMode = 0.1; // after a connection

static std::shared_ptr<KXDocument> currentDocument()
{
    return KXWindowController::sharedWindowController().document();
}

KXKeyboardPluginController::KXKeyboardPluginController()
{
    const int port = KXUserDefaults::standardUserDefaults().objectForKey("kServicePort").toInt();
    if (port <= 0 || port > std::numeric_limits<quint16>::max())
        return;
    m_server
        = std::make_unique<KXTCPServer>("_lyrafen-console._tcp", "Lyrafen", "local", quint16(port));
    m_server->setDelegate(this);
    m_server->start();
    m_observers.add(kKXTransitEndNotification, {}, [this] { sendMode(); });
}

// The next mode is told at its end.
void KXKeyboardPluginController::sendMode()
{
    const auto document = currentDocument();
    const quint64 mode = document ? document->appState()->currentMode() : quint64(KXModeUnknown);
    if (mode == KXModeUnknown || mode == KXModeTransit)
        return;
    const QJsonObject message{{"mode", KXUserInterfaceService::sharedInstance().modePresent(mode)}};
    m_server->sendData(QJsonDocument(message).toJson(QJsonDocument::Compact));
}

void KXKeyboardPluginController::didConnect(KXTCPServer*, int)
{
    callLater(secondsUntilMode, m_guard([this] { sendMode(); }));
}

// What lies over the picture keeps it from the console, as from keys.
static bool isCovered()
{
    return QApplication::activeModalWidget()
        || KXSheet::attachedSheet(KXWindowController::sharedWindowController().window());
}

void KXKeyboardPluginController::didReceiveString(KXTCPServer*, const QString& message, int)
{
    const auto document = currentDocument();
    const auto command = KXPluginCommand::commandFromJSON(message);
    if (!command)
        qWarning("No message of a console: %ls", qUtf16Printable(message.left(100)));
    else if (document && !isCovered())
        command->executeCommand(*document);
}

void KXKeyboardPluginController::didFailWithError(KXTCPServer*, const QString& error)
{
    qWarning("Server didFailWithError : %ls", qUtf16Printable(error));
}
