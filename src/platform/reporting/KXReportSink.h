#pragma once

#include <QVariantMap>

struct KXReport {
    QString name;
    QVariantMap values;

    bool operator==(const KXReport&) const = default;
};

// Where all reports of the program's use end. This one drops them: nothing leaves the machine.
class KXReportSink {
public:
    static KXReportSink& shared();
    static void setShared(KXReportSink* sink); // not owned; null brings back the one that drops

    virtual ~KXReportSink() = default;
    virtual void receive(const KXReport&) { }
};
