#include "resources/KXBundle.h"

#include "resources/XmlList.h"

KXBundle::KXBundle(const QString& path)
    : m_path(path)
    , m_info(dictionaryFromPlistNamed("Info"))
{
    const QString version = LYRAFEN_VERSION; // its fourth number, if any, counts builds
    m_info["CFBundleShortVersionString"] = version.section('.', 0, 2);
    m_info["CFBundleVersion"] = version;
}

QString KXBundle::pathForResource(const QString& name, const QString& ofType) const
{
    const QString path = m_path + '/' + name + (ofType.isEmpty() ? "" : '.' + ofType);
    return QFileInfo::exists(path) ? path : QString();
}

// Doesn't use KXPropertyList, because the texts of its failures are read from here.
QVariantMap KXBundle::dictionaryFromPlistNamed(const QString& name) const
{
    QFile file(m_path + '/' + name + ".plist");
    return file.open(QIODevice::ReadOnly) ? listFromXml(file.readAll()).toMap() : QVariantMap();
}

// Beside the program, where the build links them, or as installed.
static QString resourcesFolder()
{
    const QDir folder(QCoreApplication::applicationDirPath());
    return folder.filePath(folder.exists("resources") ? "resources" : "../share/lyrafen");
}

const KXBundle& appBundle()
{
    static const KXBundle bundle(resourcesFolder());
    return bundle;
}

const KXBundle& resourcesBundle() { return appBundle(); }
