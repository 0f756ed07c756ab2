#include "looks/storedLook.h"

#include "files/KXFileManager.h"
#include "propertylists/KXPropertyList.h"

#include <QCryptographicHash>
#include <QDateTime>

#include <algorithm>

// A look without the contents of its files, so that they need not be read at every start.
namespace {

struct Summary {
    QString path;
    qint64 time, size; // of the file that it belongs to

    std::optional<Look> read() const
    {
        if (!QFileInfo::exists(path))
            return {};
        const Result<QVariant> list = KXPropertyList::read(path);
        const QVariantMap stored = list ? list->toMap() : QVariantMap();
        const QVariantMap layersInfo = stored["Layers"].toMap();
        const QVariantMap copies = layersInfo["CachedResources"].toMap();
        const bool isComplete = std::all_of(copies.begin(), copies.end(),
            [](const QVariant& copy) { return QFileInfo::exists(copy.toString()); });
        if (stored["Time"] != time || stored["Size"] != size || !isComplete)
            return {};
        return Look{stored["UUID"].toString(), stored["Amount"].toDouble(), layersInfo,
            stored["Unknown"].toMap()};
    }

    Result<> write(const Look& look) const
    {
        return KXPropertyList::write(
            QVariantMap{{"Time", time}, {"Size", size}, {"UUID", look.uuid},
                {"Amount", look.amount}, {"Layers", look.layersInfo}, {"Unknown", look.unknown}},
            path);
    }
};

}

Result<Look> readStoredLook(const QFileInfo& file)
{
    const QString folder = KXFileManager::containerDirectory() + "/PresetResources";
    const QByteArray name
        = QCryptographicHash::hash(file.filePath().toUtf8(), QCryptographicHash::Sha256);
    const Summary summary{folder + '/' + name.left(16).toHex() + ".plist",
        file.lastModified().toMSecsSinceEpoch(), file.size()};
    if (const auto look = summary.read())
        return *look;

    const Result<Look> look = readLook(file.filePath(), folder);
    if (look && !look->layersInfo["CachedResources"].toMap().isEmpty())
        if (const Result<> written = summary.write(*look); !written)
            qWarning().noquote() << written.error().text;
    return look;
}
