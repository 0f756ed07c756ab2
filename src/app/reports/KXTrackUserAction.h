#pragma once

#include "reporting/KXAnalytics.h"

// Something that the user did, told in five texts.
class KXTrackUserAction : public KXUserTracking {
public:
    // The key is an entry of AnalyticsProperties, which gives all texts that nobody sets. Without
    // such an entry there is no event, and fire() does nothing.
    static KXTrackUserAction eventKeyed(const QString& key, const QString& label = {});

    // What is set here holds for every later event of the key. Null for an empty key.
    static KXTrackUserAction* appearanceForEventKeyed(const QString& key);

    QString displayName() const override { return m_displayName; }
    QString screen() const override { return m_screen; }
    QString category() const override { return m_category; }
    QString action() const override { return m_action; }
    QString label() const override { return m_label; }
    void setScreen(const QString& screen) { m_screen = screen; }
    void setCategory(const QString& category) { m_category = category; }
    void setAction(const QString& action) { m_action = action; }
    void setLabel(const QString& label) { m_label = label; }

    void fire() const;

private:
    QString m_displayName, m_screen, m_category, m_action, m_label;
};
