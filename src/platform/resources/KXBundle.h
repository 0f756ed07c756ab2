#pragma once

#include <QString>
#include <QVariantMap>

// A folder of what the program reads at run time.
class KXBundle {
public:
    explicit KXBundle(const QString& path);

    QString pathForResource(
        const QString& name, const QString& ofType = {}) const; // empty when missing
    QVariantMap dictionaryFromPlistNamed(const QString& name) const;
    QVariantMap infoDictionary() const;

private:
    QString m_path;
};

const KXBundle& appBundle();
const KXBundle& resourcesBundle();
