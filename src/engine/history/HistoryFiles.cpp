#include "history/HistoryFiles.h"

#include "files/KXFileManager.h"
#include "files/replacing.h"
#include "history/normalizing.h"
#include "picturefiles/MaskFile.h"
#include "picturefiles/Source.h"
#include "propertylists/KXPropertyList.h"

#include <QCryptographicHash>
#include <QDir>

#include <filesystem>
#include <numeric>

#include <opencv2/imgproc.hpp>

// Longer side of the reduced picture that a layer shows until it is read in full.
static constexpr int firstLook = 1700;

// Doesn't wait until the data is on the disk: after a crash nobody reads these files.
static Result<> writeFile(const QByteArray& data, const QString& path)
{
    QFile file(path);
    const bool isWritten = !data.isEmpty() && file.open(QIODevice::WriteOnly)
        && file.write(data) == data.size() && file.flush();
    if (isWritten)
        return {};
    const Failure failure = savingFailure(path, qt_error_string());
    QFile::remove(path); // file.remove() fails while there is more to write
    return failure;
}

Result<QString> HistoryFiles::write(const std::weak_ptr<const PictureState>& waiting)
{
    const std::lock_guard lock(m_lock); // first: else keepOnly() may come in between
    const PictureState::Ref state = waiting.lock();
    if (!state)
        return QString();
    if (const auto known = m_stateFiles.find(state); known != m_stateFiles.end())
        return known->second;

    std::optional<Failure> failure;
    const QVariantMap dictionary = dictionaryFromState(*state, [&](const MaskPixels& pixels) {
        const Result<QString> file = fileOfMask(pixels);
        if (!file)
            failure = file.error();
        return file.value_or(QString());
    });
    if (failure)
        return *failure;
    for (const LayerState::Ref& layer : state->layers)
        if (!layer->textureName.isEmpty())
            m_sources[layer->textureName] = layer->source;
    const QString path = newFilePath(m_folder.folder("all/levels"), "plist");
    if (const Result<> written = writeFile(KXPropertyList::toData(dictionary), path); !written)
        return written.error();
    const QString name = QFileInfo(path).fileName();
    m_filesOfStates[name] = filesOfState(dictionary);
    return m_stateFiles[state] = name;
}

static QString nameOfMask(const QByteArray& data)
{
    return QCryptographicHash::hash(data, QCryptographicHash::Sha1).toHex() + ".tiff";
}

Result<QString> HistoryFiles::fileOfMask(const MaskPixels& pixels)
{
    const QDir folder(m_folder.folder("all/masks"));
    QString& known = m_maskFiles[pixels.revision()];
    if (!known.isEmpty() && folder.exists(known))
        return known;

    const Result<QByteArray> data = maskData(pixels);
    if (!data)
        return data.error();
    const QString name = nameOfMask(*data);
    if (!folder.exists(name))
        if (const Result<> written = writeFile(*data, folder.filePath(name)); !written)
            return written.error();
    return known = name;
}

Result<PictureState::Ref> HistoryFiles::read(
    const QString& stateFile, const PictureState::Ref& present)
{
    const std::lock_guard lock(m_lock);
    const Result<QVariant> list
        = KXPropertyList::read(m_folder.folder("all/levels") + '/' + stateFile);
    if (!list)
        return list.error();
    const StateParts parts{present,
        [&](const QString& file) { return maskInFile(file, present->canvasSize); },
        [&](const QString& texture) { return sourceInFile(texture); },
        [&](const QString& path) { return textures.cachedPath(path); }, orientationsOfTextures()};
    Result<PictureState::Ref> state = stateFromDictionary(list->toMap(), parts);
    m_sourcesAhead.clear(); // the state holds what it needs
    if (state)
        m_stateFiles[*state] = stateFile;
    return state;
}

void HistoryFiles::setOpenedLevels(const QStringList& stateFiles)
{
    const std::lock_guard lock(m_lock);
    m_openedLevels = stateFiles;
}

const QMap<QString, int>& HistoryFiles::orientationsOfTextures()
{
    for (const QString& level : std::exchange(m_openedLevels, {}))
        for (const FilesOfState& files = filesOf(level); const QString& texture : files.textures)
            if (!m_orientations.contains(texture))
                m_orientations[texture] = files.orientation;
    return m_orientations;
}

bool HistoryFiles::isWhole(const QString& stateFile)
{
    std::unique_lock lock(m_lock);
    if (const auto known = m_areWhole.find(stateFile); known != m_areWhole.end())
        return known->second;

    lock.unlock(); // other threads read other states meanwhile
    const QVariantMap state = stateIn(stateFile);
    const FilesOfState files = filesOfState(state);
    lock.lock();
    m_filesOfStates[stateFile] = files;
    const QVariantList layers = state["Layers"].toList();
    const QString merged = layers.value(0).toMap()["Texture"].toString(); // with the photograph
    const auto hasMask = [this](const QString& mask) { return isWholeMask(mask); };
    return m_areWhole[stateFile] = !layers.isEmpty()
        && (merged.isEmpty() || QFileInfo::exists(resourcesPath() + '/' + merged))
        && std::ranges::all_of(files.masks, hasMask);
}

// Masks are large. One whose content fits its name needn't be decoded.
bool HistoryFiles::isWholeMask(const QString& mask)
{
    if (const auto known = m_areWhole.find(mask); known != m_areWhole.end())
        return known->second;
    const Result<QByteArray> data = readMaskData(m_folder.folder("all/masks") + '/' + mask);
    return m_areWhole[mask]
        = data && (nameOfMask(*data) == mask || maskFromData(*data).has_value());
}

// Ignores damaged files, because read() reports them.
void HistoryFiles::readAhead(const QString& stateFile, QSize canvasSize)
{
    const std::lock_guard lock(m_lock);
    const FilesOfState& files = filesOf(stateFile);
    for (const QString& mask : files.masks)
        (void)maskInFile(mask, canvasSize);
    for (const QString& texture : files.textures)
        m_sourcesAhead.push_back(sourceInFile(texture));
}

// A document may have got another original, of another size.
static MaskPixels fitted(const MaskPixels& pixels, QSize size)
{
    if (pixels.size() == size)
        return pixels;
    cv::Mat plane;
    cv::resize(pixels.plane(), plane, {size.width(), size.height()}, 0, 0, cv::INTER_AREA);
    return MaskPixels::fromPlane(plane);
}

Result<MaskPixels> HistoryFiles::maskInFile(const QString& file, QSize canvasSize)
{
    if (const auto known = m_masks.find(file); known != m_masks.end())
        return known->second;
    const Result<MaskPixels> read = readMask(m_folder.folder("all/masks") + '/' + file);
    if (!read)
        return read.error();
    const MaskPixels pixels = fitted(*read, canvasSize);
    if (pixels.size() == read->size())
        m_maskFiles[pixels.revision()] = file;
    return m_masks[file] = pixels;
}

std::shared_ptr<const Source> HistoryFiles::sourceInFile(const QString& texture)
{
    std::weak_ptr<const Source>& known = m_sources[texture];
    if (const auto source = known.lock())
        return source;
    const Result<Source::Ref> opened = Source::open(resourcesPath() + '/' + texture, firstLook);
    if (!opened) {
        qWarning().noquote() << opened.error().text;
        return nullptr; // the layer says that its picture is missing
    }
    known = *opened;
    return *opened;
}

QVariantMap HistoryFiles::stateIn(const QString& stateFile) const
{
    return KXPropertyList::read(m_folder.folder("all/levels") + '/' + stateFile)
        .value_or(QVariant())
        .toMap();
}

const FilesOfState& HistoryFiles::filesOf(const QString& stateFile)
{
    if (const auto known = m_filesOfStates.find(stateFile); known != m_filesOfStates.end())
        return known->second;
    return m_filesOfStates[stateFile] = filesOfState(stateIn(stateFile));
}

void HistoryFiles::normalizeTemperatureAndTint(const QString& stateFile)
{
    const QVariantMap state = stateIn(stateFile);
    const QVariantMap normalized = withNormalizedTemperatureAndTint(state);
    if (state.isEmpty() || normalized == state)
        return;
    const QString path = m_folder.folder("all/levels") + '/' + stateFile;
    if (const Result<> written = KXPropertyList::write(normalized, path); !written)
        qWarning().noquote() << written.error().text;
}

static void removeAllBut(const QSet<QString>& names, const QDir& folder)
{
    for (const QString& name : folder.entryList(QDir::Files))
        if (!names.contains(name))
            QFile::remove(folder.filePath(name));
}

void HistoryFiles::keepOnly(const QSet<QString>& stateFiles)
{
    const std::lock_guard lock(m_lock);
    QSet<QString> masks;
    for (const QString& file : stateFiles)
        masks += filesOf(file).perhaps;
    removeAllBut(stateFiles, m_folder.folder("all/levels"));
    removeAllBut(masks, m_folder.folder("all/masks"));
    std::erase_if(
        m_stateFiles, [&](const auto& known) { return !stateFiles.contains(known.second); });
    std::erase_if(
        m_filesOfStates, [&](const auto& known) { return !stateFiles.contains(known.first); });
    std::erase_if(m_masks, [&](const auto& known) { return !masks.contains(known.first); });
}

QSet<QString> HistoryFiles::filesOfLevels(const QSet<QString>& stateFiles)
{
    const std::lock_guard lock(m_lock);
    QSet<QString> files, others; // the others may be missing
    for (const QString& stateFile : stateFiles) {
        const FilesOfState& used = filesOf(stateFile);
        files << "levels/" + stateFile;
        for (const QString& mask : used.masks)
            files << "masks/" + mask;
        for (const QString& name : used.perhaps)
            others << "resources/" + name << "masks/" + name;
    }
    for (const QVariant& copy : textures.files())
        others << "resources/" + copy.toString();
    others.removeIf([&](const QString& file) { return !QFileInfo::exists(path() + '/' + file); });
    return files + others;
}

// A link takes no room and no time, where the file system knows them.
static bool link(const QString& from, const QString& to)
{
    std::error_code failure;
    std::filesystem::create_hard_link(
        QFile::encodeName(from).toStdString(), QFile::encodeName(to).toStdString(), failure);
    return !failure || copyFile(from, to);
}

Result<> HistoryFiles::makeStoredFolder(const QSet<QString>& stateFiles)
{
    return replaceItem(storedPath(), [&](const QString& item) -> Result<> {
        for (const char* folder : {"levels", "masks", "resources"})
            QDir().mkpath(item + '/' + folder);
        for (const QString& file : filesOfLevels(stateFiles))
            if (!link(path() + '/' + file, item + '/' + file))
                return savingFailure(item + '/' + file, qt_error_string());
        return {};
    });
}

double HistoryFiles::size(const QSet<QString>& stateFiles, bool withOriginals)
{
    QSet<QString> files = filesOfLevels(stateFiles);
    if (!withOriginals)
        for (const QString& copy : textures.dispensable())
            files.remove("resources/" + copy);
    return std::accumulate(files.begin(), files.end(), 0.0, [&](double bytes, const QString& file) {
        return bytes + QFileInfo(path() + '/' + file).size();
    });
}

void HistoryFiles::clear()
{
    const std::lock_guard lock(m_lock);
    m_folder.remove();
    m_stateFiles.clear();
    m_filesOfStates.clear();
    m_maskFiles.clear();
    m_masks.clear();
    m_areWhole.clear();
    m_sources.clear();
    m_sourcesAhead.clear();
    m_openedLevels.clear();
    m_orientations.clear();
    textures.clear();
}
