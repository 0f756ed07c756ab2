#include "reporting/KXReportSink.h"

static KXReportSink* installed = nullptr;

KXReportSink& KXReportSink::shared()
{
    static KXReportSink dropping;
    return installed ? *installed : dropping;
}

void KXReportSink::setShared(KXReportSink* sink) { installed = sink; }
