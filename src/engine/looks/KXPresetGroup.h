#pragma once

#include "looks/LookFolder.h"
#include "models/KXAbstractModel.h"

#include <optional>

inline constexpr char userGroupIdentifier[] = "Custom"; // and name

class KXPresetGroup;

class KXPresetGroupModelObservingProtocol : public KXModelObserver {
public:
    // Looks came, went or changed. The user's group also tells when packs came or went.
    virtual void didChangePresetGroupContents(KXPresetGroup*) { }
};

// Looks that belong together: of the program itself, of a pack, or the user's own. Any thread.
class KXPresetGroup : public KXAbstractModel {
public:
    KXPresetGroup(const QString& identifier, const KXPresets& looks); // of the program itself
    KXPresetGroup(const QString& identifier, const QString& folder);

    QString identifier() const { return m_identifier; }
    QString name() const { return m_identifier; }
    QString path() const; // folder of a pack, else empty
    bool editable() const { return m_folder.has_value(); }
    KXPresets loadPresets();

    static QString userFolder(); // the folder around it holds one for each pack

    LookFolder* folder() { return m_folder ? &*m_folder : nullptr; } // null: nothing can change
    void notifyAboutContents();

private:
    const QString m_identifier;
    const KXPresets m_looks;
    std::optional<LookFolder> m_folder;
};

using KXPresetGroups = std::vector<std::shared_ptr<KXPresetGroup>>;
