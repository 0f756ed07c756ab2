#include "reporting/KXAnalytics.h"

#include "reporting/KXReportSink.h"

void KXAnalytics::loadConfiguration() { KXReportSink::shared().receive({"loadConfiguration", {}}); }

void KXAnalytics::send(const KXUserTracking& event)
{
    KXReportSink::shared().receive({event.displayName(),
        {{"screen", event.screen()}, {"category", event.category()}, {"action", event.action()},
            {"label", event.label()}}});
}
