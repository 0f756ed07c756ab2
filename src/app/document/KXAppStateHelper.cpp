#include "document/KXAppStateHelper.h"

#include "defaults/KXSharedPropertyList.h"
#include "defaults/KXUserDefaults.h"
#include "files/KXFileManager.h"

static KXSharedPropertyList panelsFile()
{
    return KXSharedPropertyList(KXFileManager::containerDirectory() + "/panels.plist");
}

KXAppStateHelper::KXAppStateHelper()
    : m_savedPanelsState(panelsFile().read().value_or(QVariantMap()))
{
    if (!m_savedPanelsState.contains(kKXSingleViewModeKey))
        setPanelState(false, kKXSingleViewModeKey);
}

bool KXAppStateHelper::panelStateForKey(const QString& key, bool otherwise) const
{
    const QVariant saved = m_savedPanelsState.value(key);
    const QVariant registered = KXUserDefaults::standardUserDefaults().objectForKey(key);
    return (saved.isValid() ? saved : registered.isValid() ? registered : otherwise).toBool();
}

void KXAppStateHelper::setPanelState(bool isShown, const QString& forKey)
{
    m_savedPanelsState[forKey] = isShown;
    if (const auto saved = panelsFile().merge({{forKey, isShown}}); !saved)
        qWarning("%ls", qUtf16Printable(saved.error().text));
}
