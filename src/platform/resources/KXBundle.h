#pragma once

#include <QString>
#include <QVariantMap>

// A folder of what the program reads at run time.
class KXBundle {
public:
    explicit KXBundle(const QString& path);

    // Empty when missing. A name may lead into a folder: "texts/en".
    QString pathForResource(const QString& name, const QString& ofType = {}) const;
    QVariantMap dictionaryFromPlistNamed(const QString& name) const;
    QVariantMap infoDictionary() const { return m_info; }

private:
    QString m_path;
    QVariantMap m_info;
};

const KXBundle& appBundle();
const KXBundle& resourcesBundle();
