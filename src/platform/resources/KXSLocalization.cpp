#include "resources/KXSLocalization.h"

#include "resources/KXBundle.h"

// English has a text for every identifier. The user's language replaces what it knows.
static QVariantMap textsOfUser()
{
    const QString language = QLocale().name().section('_', 0, 0);
    QVariantMap texts = appBundle().dictionaryFromPlistNamed("texts/en");
    texts.insert(appBundle().dictionaryFromPlistNamed("texts/" + language));
    return texts;
}

QString KXSLocalization::localizedStringForKey(const QString& key, const QString&)
{
    static const QVariantMap texts = textsOfUser();
    static const QString name = appBundle().infoDictionary()["CFBundleName"].toString();
    return texts.value(key, key)
        .toString()
        .replace("<AppName>", name)
        .replace("<BundleDisplayName>", name);
}

QString localized(const QString& key, const QString& comment)
{
    return KXSLocalization::localizedStringForKey(key, comment);
}
