#include "defaults/KXUserDefaults.h"

#include "propertylists/KXPropertyList.h"

#include <QCoreApplication>
#include <QDebug>
#include <QStandardPaths>

KXUserDefaults& KXUserDefaults::standardUserDefaults()
{
    // Never deleted: others may still ask while the program ends. What they change until the
    // application object goes is saved.
    static auto* defaults = [] {
        qAddPostRoutine([] { standardUserDefaults().synchronize(); });
        return new KXUserDefaults(
            QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)
            + "/lyrafen/defaults.plist");
    }();
    return *defaults;
}

KXUserDefaults::KXUserDefaults(const QString& path)
    : m_file(path)
{
    synchronize();
}

void KXUserDefaults::registerDefaults(const QVariantMap& values) { m_registered.insert(values); }

QVariant KXUserDefaults::objectForKey(const QString& key) const
{
    const QVariant stored = m_changes.value(key, m_stored.value(key));
    return stored.isValid() ? stored : m_registered.value(key);
}

bool KXUserDefaults::boolForKey(const QString& key) const { return objectForKey(key).toBool(); }

int KXUserDefaults::integerForKey(const QString& key) const { return objectForKey(key).toInt(); }

QString KXUserDefaults::stringForKey(const QString& key) const
{
    return objectForKey(key).toString();
}

QUrl KXUserDefaults::URLForKey(const QString& key) const { return QUrl(stringForKey(key)); }

void KXUserDefaults::setObject(const QVariant& value, const QString& forKey)
{
    if (value.isValid() && KXPropertyList::toData(value).isEmpty()) {
        qWarning() << "A default can't hold this value:" << forKey << value;
        return; // one such value would keep all changes from being saved
    }
    m_changes[forKey] = value;
    if (!m_saving.isPending())
        m_saving.start(1, [this] { synchronize(); });
}

void KXUserDefaults::synchronize()
{
    m_saving.cancel();
    const Result<QVariantMap> values
        = m_changes.isEmpty() ? m_file.read() : m_file.merge(m_changes);
    if (!values) {
        qWarning().noquote() << values.error().text;
        return; // the changes wait for the next time
    }
    m_stored = *values;
    m_changes.clear();
}
