#pragma once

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
    double doubleForKey(const QString& key) const;
    QString stringForKey(const QString& key) const;
    QUrl URLForKey(const QString& key) const;
    void setObject(const QVariant& value, const QString& forKey); // null removes
    void synchronize(); // to the disk now; otherwise soon, and at the end
};
