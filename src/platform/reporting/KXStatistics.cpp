#include "reporting/KXStatistics.h"

#include "reporting/KXReportSink.h"

static void report(const QString& name, const QVariantMap& values = {})
{
    KXReportSink::shared().receive({name, values});
}

void KXStatistics::start() { report("start"); }

void KXStatistics::openedAsPlugin(int owner) { report("openedAsPlugin", {{"owner", owner}}); }

void KXStatistics::imageDidLoad() { report("imageDidLoad"); }

void KXStatistics::exportedToImage() { report("exportedToImage"); }

void KXStatistics::shareTo(int service) { report("shareTo", {{"service", service}}); }

void KXStatistics::emailSubscribed() { report("emailSubscribed"); }

void KXStatistics::presetAppliedWithName(const QString& name, const QString& categoryName)
{
    report("presetAppliedWithName", {{"name", name}, {"categoryName", categoryName}});
}

void KXStatistics::presetAmoundChanged(
    double amount, const QString& forPresetName, const QString& categoryName)
{
    report("presetAmoundChanged",
        {{"amount", amount}, {"forPresetName", forPresetName}, {"categoryName", categoryName}});
}
