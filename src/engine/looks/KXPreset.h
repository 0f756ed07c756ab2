#pragma once

#include "looks/LookFile.h"

#include <memory>
#include <mutex>

inline constexpr char kKXPresetIdentifierKey[] = "kKXPresetIdentifierKey"; // file name

// One look. Any thread.
class KXPreset {
public:
    KXPreset(Look look, const QString& identifier, const QString& groupIdentifier,
        const QString& folder = {});

    QString uuid() const; // what a layer knows it by
    QString identifier() const; // file name
    QString groupIdentifier() const { return m_groupIdentifier; }
    QString name() const; // shown
    QString path() const; // empty for a look of the program itself
    bool isInContainersGroup() const; // made by the user
    bool isAssociatedWithUUID(const QString& uuid) const;

    bool isFavorite() const;
    void setIsFavorite(bool isFavorite);

    double amount() const; // strength with which it is applied, 0 to 1
    void setAmount(double amount); // for this run
    double savedAmount() const; // that of its layers when they were saved

    QVariantMap layersInfo() const;
    // They are saved with the present amount, by KXPresetService::updatePreset().
    void setLayersInfo(const QVariantMap& layersInfo);

    QVariantMap serialize() const; // with its names

private:
    friend class LookFolder;

    Look look() const;
    void setLook(const Look& look);
    void setIdentifier(const QString& identifier);

    const QString m_groupIdentifier, m_folder;
    mutable std::mutex m_lock;
    QString m_identifier;
    Look m_look;
    std::optional<double> m_amount; // none: as it was saved
};

using KXPresets = std::vector<std::shared_ptr<KXPreset>>;
void sortByName(KXPresets& presets);

QString uuidOfLook(const QString& group, const QString& identifier); // for a look that has no UUID
