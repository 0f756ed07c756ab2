#include "looks/LookFolder.h"

#include "files/KXFileManager.h"
#include "looks/KXPresetConstants.h"
#include "looks/storedLook.h"
#include "resources/KXSLocalization.h"

#include <QDir>

LookFolder::LookFolder(const QString& path, const QString& groupIdentifier)
    : m_path(path)
    , m_groupIdentifier(groupIdentifier)
{
}

KXPresets LookFolder::looks()
{
    const std::lock_guard lock(m_lock);
    std::map<QString, Entry> entries;
    const QString pattern = "*." + KXPresetConstants::presetFileExtension();
    for (const QFileInfo& file :
        QDir(m_path).entryInfoList({pattern}, QDir::Files | QDir::NoSymLinks)) {
        Entry entry = m_entries[file.fileName()];
        if (entry.time != file.lastModified() || entry.size != file.size())
            read(file, entry);
        entries[file.fileName()] = entry;
    }
    m_entries = std::move(entries);

    KXPresets looks;
    for (const auto& [name, entry] : m_entries)
        if (entry.preset)
            looks.push_back(entry.preset);
    sortByName(looks);
    return looks;
}

void LookFolder::read(const QFileInfo& file, Entry& entry) const
{
    entry.time = file.lastModified();
    entry.size = file.size();
    Result<Look> look = readStoredLook(file);
    if (!look) {
        qWarning().noquote() << file.filePath() << look.error().text;
        entry.preset = nullptr;
        return;
    }
    if (look->uuid.isEmpty())
        look->uuid = uuidOfLook(m_groupIdentifier, file.fileName());
    if (entry.preset)
        entry.preset->setLook(*look);
    else
        entry.preset
            = std::make_shared<KXPreset>(*look, file.fileName(), m_groupIdentifier, m_path);
}

QString LookFolder::fileName(const QString& name)
{
    return name + '.' + KXPresetConstants::presetFileExtension();
}

QString LookFolder::pathOf(const QString& name) const { return m_path + '/' + fileName(name); }

bool LookFolder::isUsable(const QString& name)
{
    const bool isHidden = name.startsWith('.'); // hidden files aren't listed
    return !name.trimmed().isEmpty() && !isHidden && KXFileManager::isPlainName(fileName(name));
}

bool LookFolder::isTaken(const QString& name) const
{
    return isUsable(name) && QFileInfo::exists(pathOf(name));
}

Result<> LookFolder::allow(const QString& name) const
{
    if (!isUsable(name))
        return Failure{localized("A name can't contain “/”, begin with a point or be too long")};
    if (isTaken(name))
        return Failure{localized("This name is already taken")};
    return {};
}

Result<LookFolder::Preset> LookFolder::add(const QString& name, const Look& look)
{
    const std::lock_guard lock(m_lock);
    if (const Result<> allowed = allow(name); !allowed)
        return allowed.error();
    if (const Result<> made = KXFileManager::createDirectoryAtPath(m_path); !made)
        return made.error();
    if (const Result<> written = writeLook(look, pathOf(name)); !written)
        return written.error();
    looks();
    if (const Preset added = m_entries[fileName(name)].preset)
        return added;
    return Failure{localized("“%1” can't be read.").arg(pathOf(name))};
}

Result<> LookFolder::store(const KXPreset& preset)
{
    const std::lock_guard lock(m_lock);
    if (!QFileInfo::exists(preset.path()))
        return Failure{localized("The look “%1” is no longer there.").arg(preset.name())};
    return writeLook(preset.look(), preset.path());
}

Result<> LookFolder::rename(KXPreset& preset, const QString& name)
{
    const std::lock_guard lock(m_lock);
    if (const Result<> allowed = allow(name); !allowed)
        return allowed;
    // The file gets the UUID, else the next reading would make another one.
    if (const Result<> stored = store(preset); !stored)
        return stored;
    if (!QFile::rename(preset.path(), pathOf(name)))
        return Failure{localized("“%1” can't be renamed.").arg(preset.name())};
    auto entry = m_entries.extract(preset.identifier());
    preset.setIdentifier(fileName(name));
    if (entry) {
        entry.key() = fileName(name);
        m_entries.insert(std::move(entry));
    }
    return {};
}

Result<> LookFolder::remove(const KXPreset& preset)
{
    const std::lock_guard lock(m_lock);
    return KXFileManager::removeIfExistsAtPath(preset.path());
}
