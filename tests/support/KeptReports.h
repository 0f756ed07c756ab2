#pragma once

#include "reporting/KXReportSink.h"

#include <QStringList>

#include <vector>

// While it lives, it keeps the reports that the program would drop.
class KeptReports : public KXReportSink {
public:
    KeptReports() { setShared(this); }
    ~KeptReports() override { setShared(nullptr); }

    std::vector<KXReport> reports;

    QStringList names() const
    {
        QStringList all;
        for (const KXReport& report : reports)
            all << report.name;
        return all;
    }

    void receive(const KXReport& report) override { reports.push_back(report); }
};
