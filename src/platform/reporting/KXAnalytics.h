#pragma once

#include <QString>

// Something the user did, as it is reported.
class KXUserTracking {
public:
    virtual ~KXUserTracking() = default;
    virtual QString displayName() const = 0; // tells the kinds of events apart
    virtual QString screen() const = 0;
    virtual QString category() const = 0;
    virtual QString action() const = 0;
    virtual QString label() const = 0;
};

class KXAnalytics {
public:
    static void loadConfiguration(); // reported as "loadConfiguration", before any event
    static void send(const KXUserTracking& event); // reported by its display name
};
