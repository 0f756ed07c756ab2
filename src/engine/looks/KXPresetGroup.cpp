#include "looks/KXPresetGroup.h"

#include "files/KXFileManager.h"

KXPresetGroup::KXPresetGroup(const QString& identifier, const KXPresets& looks)
    : m_identifier(identifier)
    , m_looks(looks)
{
}

KXPresetGroup::KXPresetGroup(const QString& identifier, const QString& folder)
    : m_identifier(identifier)
{
    m_folder.emplace(folder, identifier);
}

QString KXPresetGroup::path() const
{
    return m_folder && m_identifier != userGroupIdentifier ? m_folder->path() : QString();
}

KXPresets KXPresetGroup::loadPresets() { return m_folder ? m_folder->looks() : m_looks; }

QString KXPresetGroup::userFolder()
{
    return KXFileManager::containerDirectory() + "/Presets/" + userGroupIdentifier;
}

void KXPresetGroup::notifyAboutContents()
{
    notifyObserversWithSelector(&KXPresetGroupModelObservingProtocol::didChangePresetGroupContents);
}
