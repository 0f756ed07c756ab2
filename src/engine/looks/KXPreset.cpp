#include "looks/KXPreset.h"

#include "looks/FavoriteLooks.h"
#include "looks/KXPresetGroup.h"

#include <QCollator>
#include <QUuid>

#include <cmath>

KXPreset::KXPreset(
    Look look, const QString& identifier, const QString& groupIdentifier, const QString& folder)
    : m_groupIdentifier(groupIdentifier)
    , m_folder(folder)
    , m_identifier(identifier)
    , m_look(std::move(look))
{
}

QString KXPreset::uuid() const { return look().uuid; }

QString KXPreset::identifier() const
{
    const std::lock_guard lock(m_lock);
    return m_identifier;
}

QString KXPreset::name() const { return identifier().section('.', 0, -2); }

QString KXPreset::path() const
{
    return m_folder.isEmpty() ? QString() : m_folder + '/' + identifier();
}

bool KXPreset::isInContainersGroup() const { return m_groupIdentifier == userGroupIdentifier; }

bool KXPreset::isAssociatedWithUUID(const QString& other) const
{
    return !other.isEmpty() && other == uuid();
}

bool KXPreset::isFavorite() const { return FavoriteLooks::contains(uuid()); }

void KXPreset::setIsFavorite(bool isFavorite) { FavoriteLooks::set(uuid(), isFavorite); }

double KXPreset::amount() const
{
    const std::lock_guard lock(m_lock);
    return m_amount.value_or(m_look.amount);
}

double KXPreset::savedAmount() const { return look().amount; }

void KXPreset::setAmount(double amount)
{
    const std::lock_guard lock(m_lock);
    m_amount = std::isfinite(amount) ? std::clamp(amount, 0., 1.) : 1;
}

QVariantMap KXPreset::layersInfo() const { return look().layersInfo; }

void KXPreset::setLayersInfo(const QVariantMap& layersInfo)
{
    const std::lock_guard lock(m_lock);
    m_look.layersInfo = layersInfo;
    m_look.amount = m_amount.value_or(m_look.amount);
}

QVariantMap KXPreset::serialize() const
{
    QVariantMap dictionary = layersInfo();
    dictionary[kKXPresetIdentifierKey] = identifier();
    dictionary["group_identifier"] = groupIdentifier();
    return dictionary;
}

Look KXPreset::look() const
{
    const std::lock_guard lock(m_lock);
    return m_look;
}

void KXPreset::setLook(const Look& look)
{
    const std::lock_guard lock(m_lock);
    m_look = look;
}

void KXPreset::setIdentifier(const QString& identifier)
{
    const std::lock_guard lock(m_lock);
    m_identifier = identifier;
}

void sortByName(KXPresets& presets)
{
    QCollator collator;
    collator.setNumericMode(true);
    collator.setCaseSensitivity(Qt::CaseInsensitive);
    std::stable_sort(presets.begin(), presets.end(),
        [&](const auto& a, const auto& b) { return collator.compare(a->name(), b->name()) < 0; });
}

QString uuidOfLook(const QString& group, const QString& identifier)
{
    static const QUuid looks("{5d1c3f0e-2f5b-4f0e-9a53-0d6a8f7b1c24}");
    return QUuid::createUuidV5(looks, group + '/' + identifier).toString(QUuid::WithoutBraces);
}
