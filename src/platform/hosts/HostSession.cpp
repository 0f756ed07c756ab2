#include "hosts/HostSession.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QTimer>
#include <QUuid>

static constexpr char interface[] = "com.tarvell.lyrafen.Host";
static constexpr char ok[] = "app_termination_ok", cancel[] = "app_termination_cancel";

static QString pathOf(const QString& token) { return "/com/tarvell/lyrafen/" + token; }

HostSession::HostSession(Answered answered)
    : HostSession(std::move(answered), QDBusConnection::sessionBus())
{
}

HostSession::HostSession(Answered answered, QDBusConnection bus)
    : m_token(QUuid::createUuid().toString(QUuid::Id128))
{
    for (const char* signal : {ok, cancel}) {
        auto* call = new QTimer(&m_receivers); // which has a slot already
        call->setSingleShot(true);
        QObject::connect(call, &QTimer::timeout, call, [=] { answered(signal == ok); });
        bus.connect({}, pathOf(m_token), interface, signal, call, SLOT(start()));
    }
}

void HostSession::tell(const QString& token, bool isApplied, const QDBusConnection& bus)
{
    bus.send(QDBusMessage::createSignal(pathOf(token), interface, isApplied ? ok : cancel));
}
