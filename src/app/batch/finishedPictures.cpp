#include "batch/finishedPictures.h"

#include "picturefiles/Shot.h"
#include "picturefiles/exposures.h"
#include "resources/application.h"

#include <QFileInfo>
#include <QRegularExpression>

#include <map>

namespace {

struct Picture {
    QUrl url;
    QString name; // without its ending
    QString series; // the name without its numbers: what a camera or a run gave many files
    bool isOwn; // this program wrote it
};

// Folder, kind of file, camera and second.
using Moment = std::tuple<QString, QByteArray, QString, qint64>;

}

// "IMG_1 2" beside "IMG_1", but not "IMG_12".
static bool hasNameWithAddition(const Picture& picture, const Picture& other)
{
    return picture.name.size() > other.name.size() && picture.name.startsWith(other.name)
        && !picture.name[other.name.size()].isDigit();
}

// Where all are written by this program, the exposures are those whose names run through the
// folder.
static bool isMadeOf(
    const Picture& picture, const Picture& other, const QHash<QString, int>& sizesOfSeries)
{
    // The names first: scans of a whole album may all have one date.
    const bool hasAddition = hasNameWithAddition(picture, other);
    if (!hasAddition && (!picture.isOwn || hasNameWithAddition(other, picture)))
        return false;
    if (!isEqualExposure(picture.url, other.url))
        return false;
    if (hasAddition)
        return true;
    const auto place
        = [&](const Picture& each) { return std::pair(-sizesOfSeries[each.series], each.series); };
    return !other.isOwn || place(picture) > place(other);
}

QSet<QUrl> finishedPictures(const QList<QUrl>& urls)
{
    static const QRegularExpression numbers("\\d+");
    std::map<Moment, std::vector<Picture>> moments;
    std::map<QString, QHash<QString, int>> series; // of each folder
    for (const QUrl& url : urls) {
        const Shot shot = Shot::ofFile(url.toLocalFile());
        if (!shot.taken.isValid())
            continue;
        const QFileInfo file(url.toLocalFile());
        const QString name = file.completeBaseName();
        const Picture picture{
            url, name, QString(name).remove(numbers), shot.software.startsWith(applicationName())};
        moments[{file.path(), shot.format, shot.camera, shot.taken.toSecsSinceEpoch()}].push_back(
            picture);
        ++series[file.path()][picture.series];
    }

    QSet<QUrl> finished;
    for (const auto& [moment, pictures] : moments)
        for (const Picture& picture : pictures)
            if (std::ranges::any_of(pictures, [&](const Picture& other) {
                    return &other != &picture
                        && isMadeOf(picture, other, series[std::get<0>(moment)]);
                }))
                finished << picture.url;
    return finished;
}
