#pragma once

#include "defaults/KXSharedPropertyList.h"
#include "time/KXDelayedCall.h"

#include <QUrl>
#include <QVariantMap>

// What the program remembers for its user. Several copies of the program share one file.
class KXUserDefaults {
public:
    static KXUserDefaults& standardUserDefaults();
    explicit KXUserDefaults(const QString& path);

    void registerDefaults(const QVariantMap& values);
    QVariant objectForKey(const QString& key) const; // stored, else registered, else null
    bool boolForKey(const QString& key) const;
    int integerForKey(const QString& key) const;
    QString stringForKey(const QString& key) const;
    QUrl URLForKey(const QString& key) const;

    // Null removes. What no property list can hold is refused with a warning.
    void setObject(const QVariant& value, const QString& forKey);
    void synchronize(); // to the disk now; otherwise soon, and at the end

private:
    KXSharedPropertyList m_file;
    QVariantMap m_registered;
    QVariantMap m_stored; // the file as last read
    QVariantMap m_changes; // not yet in the file; null removes
    KXDelayedCall m_saving;
};
