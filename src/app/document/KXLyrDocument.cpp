#include "document/KXLyrDocument.h"

#include "document/firstFilters.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "picturefiles/exposures.h"
#include "processor/KXHDRImageProcessor.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"

// ---- the exposures

void KXLyrDocument::setPhotographs(const QList<QUrl>& urls, std::shared_ptr<KXHDRSettings> settings)
{
    m_hdrSettings = std::move(settings);
    setBracketURLs(urls);
    setURL(urls[urls.size() / 2]);
    setDisplayNameWhenUrlOfContents(originalImageURL());
}

void KXLyrDocument::setBracketURLs(const QList<QUrl>& urls)
{
    m_bracketURLs = urls;
    m_urlsEVsDic.clear();
    pictureHistory()->saveBookmarksForPaths(pathsArray(urls));
    sortURLsByEvs();
}

void KXLyrDocument::sortURLsByEvs()
{
    QMap<QUrl, QUrl> brackets; // by what is read in their place
    for (const QUrl& url : std::as_const(m_bracketURLs))
        brackets[cachedUrlForPath(url.toLocalFile())] = url;
    const auto keep = [=, this](const QList<QUrl>& urls, const QList<double>& evs) {
        for (int i = 0; i < urls.size(); ++i)
            m_urlsEVsDic[brackets[urls[i]]] = evs[i];
    };
    sortUrlsByEvsWithCompletion(brackets.keys(), m_guard(keep));
}

std::optional<double> KXLyrDocument::evForURL(const QUrl& url) const
{
    const auto merged = std::dynamic_pointer_cast<KXHDRImageProcessor>(imageProcessor());
    const QList<double> measured = merged ? merged->hdrEVValues() : QList<double>();
    if (const qsizetype place = m_bracketURLs.indexOf(url); place >= 0 && place < measured.size())
        return measured[place];
    const auto found = m_urlsEVsDic.find(url);
    return found == m_urlsEVsDic.end() ? std::nullopt : std::optional(*found);
}

const std::shared_ptr<KXHDRSettings>& KXLyrDocument::hdrSettings()
{
    if (!m_hdrSettings)
        m_hdrSettings = KXHDRSettings::defaultSettings();
    return m_hdrSettings;
}

// ---- the picture

KXDocument::Processor KXLyrDocument::newImageProcessor()
{
    return std::make_shared<KXHDRImageProcessor>();
}

void KXLyrDocument::configureImageProcessor()
{
    KXDocument::configureImageProcessor();
    const auto processor = std::dynamic_pointer_cast<KXHDRImageProcessor>(imageProcessor());
    processor->setHdrSettings(hdrSettings());
    processor->setHdrMergePhaseCallback(
        m_guard([this](unsigned phase) { showHDRMergeProgress(phase); }));
}

QStringList KXLyrDocument::sourcePaths() const
{
    return m_bracketURLs.isEmpty() ? KXDocument::sourcePaths() : pathsArray(m_bracketURLs);
}

void KXLyrDocument::prepareNewPicture()
{
    giveFirstFilters(imageProcessor(), *hdrSettings(), int(m_bracketURLs.size()));
}

void KXLyrDocument::showHDRMergeProgress(unsigned phase)
{
    static const QMap<unsigned, QString> titles{{0, "Loading Images..."},
        {1, "Detecting Scene Type..."}, {2, "Detecting Scene Objects..."},
        {3, "Improving Dynamic Range..."}, {4, "Enhancing Image Structure..."},
        {5, "Improving Colors..."}, {6, "Final Touches to Make It Awesome..."},
        {200, "Preparing..."}};
    KXProgress::setTitle(titles.value(phase, "Loading..."), appState()->currentWindow);
}

KXAlert KXLyrDocument::alertForUnreadablePicture(const QString& reason)
{
    if (m_bracketURLs.size() < 2 || reason.isEmpty())
        return KXDocument::alertForUnreadablePicture(reason);
    return {localized("The images could not be merged."), reason};
}

// ---- a kept document

QVariantMap KXLyrDocument::additionalProperties()
{
    return {{"kKXBracketsPaths", pathsArray(m_bracketURLs)},
        {"kKXLyrDocumentHDRSettingsKey", hdrSettings()->dictionaryRepresentation()}};
}

void KXLyrDocument::readAddtionalPropertiesInfo(const QVariantMap& packageInfo)
{
    const auto& host = KXSPluginModeManager::sharedManager();
    const QStringList paths
        = host.isPluginMode() ? host.pathsToOpen() : packageInfo["kKXBracketsPaths"].toStringList();
    m_hdrSettings = KXHDRSettings::hdrSettingsFromDictionaryRepresentation(
        packageInfo["kKXLyrDocumentHDRSettingsKey"].toMap());
    setBracketURLs(URLsArray(paths));
}
