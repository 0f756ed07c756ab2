#include "defaults/KXSharedPropertyList.h"

#include "propertylists/KXPropertyList.h"
#include "resources/KXSLocalization.h"

#include <QDir>
#include <QFileInfo>
#include <QLockFile>

KXSharedPropertyList::KXSharedPropertyList(const QString& path)
    : m_path(path)
{
}

Result<QVariantMap> KXSharedPropertyList::read() const
{
    const auto present = contents();
    if (!present)
        return present.error();
    return present->value_or(QVariantMap());
}

Result<QVariantMap> KXSharedPropertyList::merge(const QVariantMap& changes) const
{
    QDir().mkpath(QFileInfo(m_path).path());
    QLockFile lock(m_path + ".lock"); // takes over the lock of a crashed program
    if (!lock.tryLock(3000))
        return Failure{localized("“%1” can't be changed at the moment.").arg(m_path)};

    const auto present = contents();
    if (!present)
        return present.error();
    if (!*present) {
        if (const Result<> kept = setAside(); !kept)
            return kept.error();
    }

    QVariantMap values = present->value_or(QVariantMap());
    values.insert(changes);
    values.removeIf([](const auto& entry) { return !entry.value().isValid(); });
    if (const Result<> written = KXPropertyList::write(values, m_path); !written)
        return written.error();
    return values;
}

Result<std::optional<QVariantMap>> KXSharedPropertyList::contents() const
{
    QFile file(m_path);
    if (!file.exists())
        return QVariantMap();
    const QByteArray data = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    if (file.error() != QFile::NoError)
        return Failure{localized("“%1” can't be opened: %2").arg(m_path, file.errorString())};

    const Result<QVariant> list = KXPropertyList::fromData(data);
    if (!list || list->typeId() != QMetaType::QVariantMap)
        return std::optional<QVariantMap>();
    return list->toMap();
}

Result<> KXSharedPropertyList::setAside() const
{
    QString name;
    for (int number = 1; name.isEmpty() || QFile::exists(name); ++number)
        name = m_path + ".damaged-" + QString::number(number);
    if (!QFile::rename(m_path, name))
        return Failure{localized("“%1” is damaged and can't be replaced.").arg(m_path)};
    return {};
}
