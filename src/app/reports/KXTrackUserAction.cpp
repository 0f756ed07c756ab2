#include "reports/KXTrackUserAction.h"

#include "resources/KXBundle.h"

static QVariantMap propertiesOfEvent(const QString& key)
{
    static const QVariantMap events = appBundle().dictionaryFromPlistNamed("AnalyticsProperties");
    return events.value(key).toMap();
}

KXTrackUserAction KXTrackUserAction::eventKeyed(const QString& key, const QString& label)
{
    const QVariantMap properties = propertiesOfEvent(key);
    if (properties.isEmpty())
        return {};

    const auto text = [&](const QString& ownText, const QString& property) {
        return ownText.isNull() ? properties.value(property).toString() : ownText;
    };
    KXTrackUserAction event = *appearanceForEventKeyed(key);
    event.m_screen = text(event.m_screen, "kx_screen");
    event.m_category = text(event.m_category, "kx_category");
    event.m_action = text(event.m_action, "kx_action");
    event.m_label = label.isNull() ? text(event.m_label, "kx_label") : label;
    return event;
}

KXTrackUserAction* KXTrackUserAction::appearanceForEventKeyed(const QString& key)
{
    static std::map<QString, KXTrackUserAction> appearances;
    if (key.isEmpty())
        return nullptr;
    KXTrackUserAction& appearance = appearances[key];
    appearance.m_displayName = key;
    return &appearance;
}

void KXTrackUserAction::fire() const
{
    if (!m_displayName.isEmpty())
        KXAnalytics::send(*this);
}
