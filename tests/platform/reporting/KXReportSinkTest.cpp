#include "KeptReports.h"
#include "reporting/KXAnalytics.h"
#include "reporting/KXStatistics.h"

#include <gtest/gtest.h>

class CropApplied : public KXUserTracking {
    QString displayName() const override { return "Crop Tool"; }
    QString screen() const override { return "Edit"; }
    QString category() const override { return "Topbar"; }
    QString action() const override { return "Crop"; }
    QString label() const override { return "Apply"; }
};

TEST(KXReportSink, ReceivesEveryReport)
{
    KXStatistics::start(); // dropped
    KeptReports kept;
    KXAnalytics::loadConfiguration();
    KXAnalytics::send(CropApplied());
    KXStatistics::openedAsPlugin(1);
    KXStatistics::presetAppliedWithName("Dawn", "Landscape");
    KXStatistics::presetAmoundChanged(0.5, "Dawn", "Landscape");

    const std::vector<KXReport> expected{
        {"loadConfiguration", {}},
        {"Crop Tool",
            {{"screen", "Edit"}, {"category", "Topbar"}, {"action", "Crop"}, {"label", "Apply"}}},
        {"openedAsPlugin", {{"owner", 1}}},
        {"presetAppliedWithName", {{"name", "Dawn"}, {"categoryName", "Landscape"}}},
        {"presetAmoundChanged",
            {{"amount", 0.5}, {"forPresetName", "Dawn"}, {"categoryName", "Landscape"}}},
    };
    EXPECT_TRUE(kept.reports == expected) << kept.names().join(", ").toStdString();
}
