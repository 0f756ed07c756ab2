#include "picturefiles/properties.h"

using SourceMetadata = std::shared_ptr<const PictureMetadata>;
Q_DECLARE_METATYPE(SourceMetadata)
static const QString sourceKey = "Source";

static const QStringList tiffTags{"Artist", "Compression", "Copyright", "DateTime", "DocumentName",
    "HostComputer", "ImageDescription", "Make", "Model", "Orientation", "ResolutionUnit",
    "Software", "XResolution", "YResolution"};

// One number, a list of them or a text; nothing for what only programs understand.
static QVariant valueOf(const Exiv2::Exifdatum& tag)
{
    switch (tag.typeId()) {
    case Exiv2::asciiString:
        return QString::fromStdString(tag.toString()).trimmed();
    case Exiv2::unsignedByte:
    case Exiv2::unsignedShort:
    case Exiv2::unsignedLong:
    case Exiv2::signedShort:
    case Exiv2::signedLong:
    case Exiv2::unsignedRational:
    case Exiv2::signedRational:
        break;
    default:
        return {};
    }
    const bool isFraction
        = tag.typeId() == Exiv2::unsignedRational || tag.typeId() == Exiv2::signedRational;
    QVariantList numbers;
    for (int i = 0; i < std::min(int(tag.count()), 16); ++i) {
        const Exiv2::Rational number = tag.toRational(i);
        numbers.append(isFraction
                ? QVariant(number.second ? double(number.first) / number.second : 0.)
                : QVariant(number.first));
    }
    return numbers.size() == 1 ? numbers.first() : QVariant(numbers);
}

static QVariantMap tagsOf(const Exiv2::ExifData& exif, const char* group)
{
    QVariantMap tags;
    for (const Exiv2::Exifdatum& tag : exif)
        if (tag.groupName() == group)
            if (const QVariant value = valueOf(tag); value.isValid())
                tags[QString::fromStdString(tag.tagName())] = value;
    return tags;
}

// Degrees, minutes and seconds as one number.
static double degreesFrom(const QVariantList& parts)
{
    return parts.value(0).toDouble() + parts.value(1).toDouble() / 60
        + parts.value(2).toDouble() / 3600;
}

static QVariantMap placeOf(const Exiv2::ExifData& exif)
{
    QVariantMap place;
    const QVariantMap tags = tagsOf(exif, "GPSInfo");
    for (auto tag = tags.begin(); tag != tags.end(); ++tag) {
        const QString name = tag.key().startsWith("GPS") ? tag.key().mid(3) : tag.key();
        const bool isAngle = name == "Latitude" || name == "Longitude";
        place[name] = isAngle ? QVariant(degreesFrom(tag->toList())) : *tag;
    }
    return place;
}

QVariantMap propertiesOf(const PictureHeader& header)
{
    const Exiv2::ExifData& exif = header.metadata.exif;
    QVariantMap tiff = tagsOf(exif, "Image");
    for (const QString& tag : tiff.keys())
        if (!tiffTags.contains(tag))
            tiff.remove(tag);
    tiff["Orientation"] = header.orientation;

    QVariantMap photo = tagsOf(exif, "Photo");
    PictureInfo info;
    header.metadata.describe(info);
    if (!info.lens.isEmpty())
        photo["LensModel"] = info.lens;

    QVariantMap properties{{"PixelWidth", header.size.width()},
        {"PixelHeight", header.size.height()}, {"Depth", header.depth},
        {"Orientation", header.orientation},
        {"ColorModel",
            header.colors == 1       ? "Gray"
                : header.colors == 4 ? "CMYK"
                                     : "RGB"},
        {"{TIFF}", tiff}, {"{Exif}", photo}, {"{GPS}", placeOf(exif)}};
    if (!header.profileName.isEmpty())
        properties["ProfileName"] = header.profileName;
    const double unit = tiff["ResolutionUnit"].toInt() == 3 ? 2.54 : 1;
    if (tiff["XResolution"].toDouble() > 0 && tiff["ResolutionUnit"] != resolutionWithoutUnit) {
        properties["DPIWidth"] = tiff["XResolution"].toDouble() * unit;
        properties["DPIHeight"] = tiff["YResolution"].toDouble() * unit;
    }
    return properties;
}

QVariantMap propertiesWithSource(const PictureHeader& source, const QVariantMap& properties)
{
    QVariantMap merged = propertiesOf(source);
    for (auto property = properties.begin(); property != properties.end(); ++property) {
        QVariantMap tags = merged[property.key()].toMap();
        tags.insert(property->toMap());
        merged[property.key()] = tags.isEmpty() ? *property : QVariant(tags);
    }
    QVariantMap tiff = merged["{TIFF}"].toMap();
    merged["Orientation"] = tiff["Orientation"] = 1;
    merged["{TIFF}"] = tiff;
    merged[sourceKey]
        = QVariant::fromValue(std::make_shared<const PictureMetadata>(source.metadata));
    return merged;
}

static std::string fraction(double number)
{
    const Exiv2::Rational rational = Exiv2::floatToRationalCast(float(number));
    return std::to_string(rational.first) + '/' + std::to_string(rational.second);
}

static std::string textOf(const QVariant& value, Exiv2::TypeId type)
{
    if (type == Exiv2::asciiString)
        return value.toString().toStdString();
    const bool isFraction = type == Exiv2::unsignedRational || type == Exiv2::signedRational;
    std::string text;
    for (const QVariant& number :
        value.canConvert<QVariantList>() && value.typeId() != QMetaType::QString
            ? value.toList()
            : QVariantList{value}) {
        text += text.empty() ? "" : " "; // one at the end would make Exiv2 drop them all
        text += isFraction ? fraction(number.toDouble()) : std::to_string(number.toInt());
    }
    return text;
}

static QVariantList anglesOf(double degrees)
{
    const double minutes = (degrees - int(degrees)) * 60;
    return {int(degrees), int(minutes), (minutes - int(minutes)) * 60};
}

// What the source says already stays as it is, to the last digit.
static void setTags(Exiv2::ExifData& exif, const QString& prefix, const QVariantMap& tags,
    const QVariantMap& present)
{
    for (auto tag = tags.begin(); tag != tags.end(); ++tag)
        if (present.value(tag.key()) != *tag)
            try {
                const Exiv2::ExifKey key((prefix + tag.key()).toStdString());
                const auto value = Exiv2::Value::create(key.defaultTypeId());
                const bool isAngle = tag.key() == "Latitude" || tag.key() == "Longitude";
                value->read(textOf(
                    isAngle ? QVariant(anglesOf(tag->toDouble())) : *tag, key.defaultTypeId()));
                exif[key.key()] = *value;
            } catch (const Exiv2::Error&) {
                // a name that EXIF doesn't know
            }
}

PictureMetadata metadataFromProperties(const QVariantMap& properties)
{
    PictureMetadata metadata;
    if (const auto source = properties[sourceKey].value<SourceMetadata>())
        metadata = *source;
    PictureHeader header;
    header.metadata = metadata;
    const QVariantMap present = propertiesOf(header);
    const auto set = [&](const char* group, const char* prefix) {
        setTags(metadata.exif, prefix, properties[group].toMap(), present[group].toMap());
    };
    set("{TIFF}", "Exif.Image.");
    set("{Exif}", "Exif.Photo.");
    set("{GPS}", "Exif.GPSInfo.GPS");
    return metadata;
}
