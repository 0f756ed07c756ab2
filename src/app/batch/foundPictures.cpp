#include "batch/foundPictures.h"

#include "dialogs/packages.h"
#include "document/KXCommonHelper.h"
#include "document/KXContentValidationService.h"
#include "picturefiles/PictureHeader.h"
#include "picturefiles/Shot.h"

#include <QCollator>
#include <QDir>

#include <tbb/parallel_for.h>

static bool isPictureName(const QFileInfo& file)
{
    static const QStringList extensions = KXCommonHelper::imageExtensions();
    return extensions.contains(file.suffix(), Qt::CaseInsensitive);
}

bool mayHoldPictures(const QUrl& url)
{
    const QFileInfo item(url.toLocalFile());
    return item.isDir() ? !isPackage(item.filePath()) : item.exists() && isPictureName(item);
}

namespace {

struct Candidate {
    QFileInfo file;
    bool isGiven; // by the user, not found in a folder
    QSize size{}; // empty: it can't be read
    bool isCameraFile = false;
};

class Search {
public:
    Search(const PictureSearch& search, std::stop_token stop)
        : m_search(search)
        , m_known(search.knownPaths)
        , m_stop(std::move(stop))
    {
        m_order.setNumericMode(true);
    }

    FoundPictures run();

private:
    void add(const QFileInfo& file, bool isGiven);
    void addFolder(const QString& path);
    void readHeaders();

    const PictureSearch& m_search;
    QSet<QString> m_known;
    const std::stop_token m_stop;
    QCollator m_order; // "2" before "10"
    QList<Candidate> m_candidates;
};

}

void Search::add(const QFileInfo& file, bool isGiven)
{
    const QString path = file.canonicalFilePath(); // empty for a missing one
    if (path.isEmpty() || !m_known.contains(path))
        m_candidates << Candidate{file, isGiven};
    m_known.insert(path);
}

void Search::addFolder(const QString& path)
{
    if (m_stop.stop_requested())
        return;
    QFileInfoList items = QDir(path).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot);
    std::ranges::stable_sort(items, [&](const QFileInfo& a, const QFileInfo& b) {
        return m_order.compare(a.fileName(), b.fileName()) < 0;
    });
    for (const QFileInfo& item : items)
        if (item.isFile() && isPictureName(item))
            add(item, false);
    for (const QFileInfo& item : items) // a link may lead back to where it is
        if (m_search.includesSubfolders && item.isDir() && !item.isSymLink()
            && !isPackage(item.filePath()))
            addFolder(item.filePath());
}

void Search::readHeaders()
{
    tbb::parallel_for(qsizetype(0), m_candidates.size(), [this](qsizetype i) {
        Candidate& candidate = m_candidates[i];
        if (m_stop.stop_requested() || !isPictureName(candidate.file))
            return;
        const QString path = candidate.file.filePath();
        candidate.size = Shot::ofFile(path).size; // is known from then on
        candidate.isCameraFile = m_search.refusesCameraFiles && isCameraFile(path);
    });
}

FoundPictures Search::run()
{
    for (const QUrl& url : m_search.urls) {
        const QFileInfo item(url.toLocalFile());
        item.isDir() && !isPackage(item.filePath()) ? addFolder(item.filePath()) : add(item, true);
    }
    m_candidates.detach(); // once, not by every worker
    readHeaders();

    FoundPictures found;
    for (const Candidate& candidate : std::as_const(m_candidates)) {
        const QUrl url = QUrl::fromLocalFile(candidate.file.filePath());
        if (candidate.size.isEmpty() && candidate.isGiven)
            found.invalidPaths << candidate.file.filePath();
        else if (candidate.isCameraFile)
            found.cameraFiles << url;
        else if (KXContentValidationService::isValidImageSize(candidate.size))
            found.urls << url;
    }
    return found;
}

FoundPictures foundPictures(const PictureSearch& search, std::stop_token stop)
{
    return Search(search, std::move(stop)).run();
}
