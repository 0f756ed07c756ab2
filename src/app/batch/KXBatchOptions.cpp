#include "batch/KXBatchOptions.h"

#include "export/allowedSide.h"
#include "files/KXFileManager.h"
#include "picturefiles/WrittenFormat.h"
#include "propertylists/KXPropertyList.h"
#include "propertylists/geometry.h"

#include <QDir>

bool KXBatchOptions::isEqual(const KXBatchOptions& other) const
{
    KXBatchOptions renamed = other;
    renamed.name = name;
    return *this == renamed;
}

// Room for an extension and for the number of a copy within the 255 bytes of a file name.
static constexpr int longestName = 230;

// Without signs that lead into other folders, and without the dot that hides a file.
static QString plainName(QString text)
{
    for (QChar& sign : text) {
        if (sign == '/' || sign.category() == QChar::Other_Control)
            sign = '_';
    }
    if (text.isEmpty() || text.startsWith('.'))
        text.replace(0, 1, '_');
    while (text.toUtf8().size() > longestName)
        text.chop(1);
    return text;
}

static QString counted(const KXBatchNamingOptions& part, int index)
{
    return QString(part.stringValue).replace('#', QString::number(part.counterStartValue + index));
}

QString KXBatchOptions::properFileNameFromName(const QString& sourceName, int withIndex) const
{
    const QString prefix = counted(prefixNamingOptions, withIndex);
    const QString suffix = counted(suffixNamingOptions, withIndex);
    QString base = counted(baseNameNamingOptions, withIndex);
    if (base.isEmpty())
        base = sourceName;

    // The ends keep the names of a batch apart, so a long name loses signs from its middle.
    while (!base.isEmpty() && (prefix + base + suffix).toUtf8().size() > longestName)
        base.chop(1);
    return plainName(prefix + base + suffix);
}

// An option as an entry of a property list, and back. A foreign entry leaves the option as it is.
template <class T> static QVariant entryFrom(const T& option) { return option; }
static QVariant entryFrom(const QSize& size) { return stringFromSize(size); }
static QVariant entryFrom(const KXBatchNamingOptions& part)
{
    return QVariantMap{
        {"stringValue", part.stringValue}, {"counterStartValue", part.counterStartValue}};
}

template <class T> static std::optional<T> optionFrom(const QVariant& entry)
{
    const int type = entry.typeId();
    const double number = entry.toDouble();
    if constexpr (std::is_same_v<T, int> || std::is_same_v<T, double>) {
        if ((type != QMetaType::LongLong && type != QMetaType::Double) || !(std::abs(number) < 1e9))
            return std::nullopt;
        return T(number);
    }
    return type == qMetaTypeId<T>() ? std::optional(entry.value<T>()) : std::nullopt;
}
template <> std::optional<QSize> optionFrom(const QVariant& entry)
{
    return sizeFromString(entry.toString()).toSize();
}
template <> std::optional<KXBatchNamingOptions> optionFrom(const QVariant& entry)
{
    const QVariantMap part = entry.toMap();
    const QString text = part["stringValue"].toString().left(longestNamingText);
    const int start = optionFrom<int>(part["counterStartValue"]).value_or(1);
    return KXBatchNamingOptions{text, std::max(start, 1)};
}

// Tests for the values of an option: files may hold anything.
template <class T> static auto between(T least, T most)
{
    return [=](const T& value) { return value >= least && value <= most; };
}
// A preset keeps what was chosen for one format while it writes another.
static auto isOfAnyFormat(QList<int> WrittenFormat::*values)
{
    return [=](int value) {
        return std::ranges::any_of(WrittenFormat::all(),
            [&](const WrittenFormat& format) { return (format.*values).contains(value); });
    };
}
static bool isWritten(const QString& type) { return WrittenFormat::withIdentifier(type); }
static constexpr auto anything = [](const auto&) { return true; };

static bool isSize(const QSize& size)
{
    const auto isSide = between(0, largestSide);
    return isSide(size.width()) && isSide(size.height());
}

// Calls visit(key, option, isValid) for all that a preset keeps.
template <class Options> static void forEachOption(Options& options, auto visit)
{
    visit("saveType", options.saveType, isWritten);
    visit("compressionQuality", options.compressionQuality, between(0.0, 1.0));
    visit("tiffCompression", options.tiffCompression, isOfAnyFormat(&WrittenFormat::compressions));
    visit("colorSpaceType", options.colorSpaceType, between(0, 2));
    visit("depth", options.depth, isOfAnyFormat(&WrittenFormat::depths));
    visit("sizeToFitType", options.sizeToFitType, between(0, 3));
    visit("longEdge", options.longEdge, between(0, largestSide));
    visit("shortEdge", options.shortEdge, between(0, largestSide));
    visit("dimensions", options.dimensions, isSize);
    visit("doNotEnlarge", options.doNotEnlarge, anything);
    visit("chooseFolder", options.chooseFolder, anything);
    visit("outputFolderPath", options.outputFolderPath, QDir::isAbsolutePath);
    visit("saveOutputPath", options.saveOutputPath, anything);
    visit("askForPermission", options.askForPermission, anything);
    visit("prefixNamingOptions", options.prefixNamingOptions, anything);
    visit("baseNameNamingOptions", options.baseNameNamingOptions, anything);
    visit("suffixNamingOptions", options.suffixNamingOptions, anything);
    visit("imageProcessingSettings", options.imageProcessingSettings, anything);
}

static QVariantMap listFrom(const KXBatchOptions& preset)
{
    QVariantMap list;
    forEachOption(
        preset, [&](const char* key, const auto& option, auto) { list[key] = entryFrom(option); });
    if (!preset.saveOutputPath)
        list.remove("outputFolderPath");
    return list;
}

static KXBatchOptions presetFrom(const QVariantMap& list)
{
    KXBatchOptions preset;
    forEachOption(preset, [&](const char* key, auto& option, auto isValid) {
        const auto read = optionFrom<std::decay_t<decltype(option)>>(list[key]);
        if (read && isValid(*read))
            option = *read;
    });

    // A size or a folder that is chosen but missing counts as not chosen.
    const bool hasSize[]
        = {true, preset.longEdge > 0, preset.shortEdge > 0, !preset.dimensions.isEmpty()};
    if (!hasSize[preset.sizeToFitType])
        preset.sizeToFitType = 0;
    if (preset.outputFolderPath.isEmpty())
        preset.chooseFolder = false;
    return preset;
}

static QString fileEnding() { return QString(".") + kKXBatchOptionsPresetExtension; }

QString batchPresetPath(const QString& folder, const QString& presetName)
{
    const QString path = QDir(folder).filePath(presetName + fileEnding());
    const bool isInside = std::ranges::all_of(presetName.split('/'), KXFileManager::isPlainName);
    if (isInside && QFile::exists(path))
        return path; // as it was read, perhaps from a sub-folder
    return QDir(folder).filePath(plainName(presetName) + fileEnding());
}

Result<> writeBatchPreset(const KXBatchOptions& preset, const QString& folder)
{
    if (const auto made = KXFileManager::createDirectoryAtPath(folder); !made)
        return made;
    return KXPropertyList::write(listFrom(preset), batchPresetPath(folder, preset.name));
}

QList<KXBatchOptions> batchPresetsInFolder(const QString& folder)
{
    QList<KXBatchOptions> presets;
    for (const QString& path :
        KXFileManager::filePathsInDirectory(folder, {kKXBatchOptionsPresetExtension})) {
        const Result<QVariant> list = KXPropertyList::read(path);
        if (!list || list->typeId() != QMetaType::QVariantMap)
            continue;
        presets << presetFrom(list->toMap());
        presets.last().name = QDir(folder).relativeFilePath(path).chopped(fileEnding().size());
    }
    std::ranges::sort(presets, {}, &KXBatchOptions::name);
    return presets;
}
