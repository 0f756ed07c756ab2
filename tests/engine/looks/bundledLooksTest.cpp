#include "looks/bundledLooks.h"

#include "../rendering/RenderedPicture.h"
#include "layers/filters.h"
#include "looks/KXLayerManager.h"
#include "resources/KXBundle.h"

#include <QFile>
#include <QJsonDocument>

// Every value of the table by "Look: Filter.Parameter", as it must arrive in the filters.
static std::map<QString, QVariant> valuesInTable()
{
    std::map<QString, QVariant> values;
    QFile file(appBundle().pathForResource("Looks", "json"));
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    for (const QVariant& group : QJsonDocument::fromJson(file.readAll()).toVariant().toList())
        for (const QVariant& entry : group.toMap()["looks"].toList()) {
            const QVariantMap look = entry.toMap(), filters = look["filters"].toMap();
            for (const QString& filter : filters.keys()) {
                const QVariantMap parameters = filters[filter].toMap();
                for (const QString& parameter : parameters.keys())
                    values[look["name"].toString() + ": " + filter + '.' + parameter]
                        = parameters[parameter];
            }
        }
    return values;
}

// Removes the values that have arrived in a filter. Tone curves count without a comparison.
static void takeOut(std::map<QString, QVariant>& values, const QString& look, const KXLayer& filter)
{
    const QString name = look + ": " + filter.identifier().remove("AdjustmentLayer") + '.';
    for (const auto& effect : filter.effects())
        for (const auto& parameter : effect->parameters()) {
            const auto found = values.find(name + parameter->identifier());
            if (found != values.end()
                && (parameter->optionalDataType() == DataType::ToneCurve
                    || parameter->value() == found->second))
                values.erase(found);
        }
}

static std::vector<LayerState::Ref> filtersOf(const QString& name)
{
    std::vector<LayerState::Ref> filters;
    for (const auto& group : bundledLooks())
        for (const auto& look : group->loadPresets())
            if (look->name() == name)
                for (const auto& filter : KXLayerManager::createLayersWithPreset(look, nullptr))
                    filters.push_back(filter->snapshot());
    return filters;
}

TEST(bundledLooks, ShowWhatTheTableSays)
{
    std::map<QString, QVariant> values = valuesInTable();
    RenderedPicture picture({96, 64}, [](double x, double y) {
        return Color{float(0.1 + 0.8 * x), float(0.3 + 0.4 * y), float(0.9 - 0.7 * x)};
    });
    const cv::Mat before = picture.render();
    KXPresets looks;
    for (const auto& group : bundledLooks())
        for (const auto& look : group->loadPresets())
            looks.push_back(look);
    EXPECT_EQ(looks.size(), 24u);

    for (const auto& look : looks) {
        const std::string name = look->name().toStdString();
        std::vector<LayerState::Ref> filters;
        for (const auto& filter : KXLayerManager::createLayersWithPreset(look, nullptr)) {
            filters.push_back(filter->snapshot());
            takeOut(values, look->name(), *filter);
        }
        EXPECT_EQ(filters.size(), 24u) << name << ": the user finds all sliders again";
        picture.setFilters(filters);
        const cv::Mat after = picture.render();
        EXPECT_GT(meanDifference(before, after), 0.005) << name;
        if (look->groupIdentifier() != "Black and White" || name == "Old Print")
            continue;
        std::vector<cv::Mat> channels;
        cv::split(after, channels);
        EXPECT_LT(cv::norm(channels[0], channels[2], cv::NORM_INF), 0.01) << name;
    }
    for (const auto& [value, unused] : values)
        ADD_FAILURE() << "no filter has " << value.toStdString();
}

TEST(bundledLooks, DoWhatTheirNamesPromise)
{
    enum Patch { Shade, Wall, Leaf, Skin, Sky, Sunset };
    const Color colors[] = {{0.07f, 0.07f, 0.07f}, {0.95f, 0.95f, 0.95f}, {0.35f, 0.55f, 0.2f},
        {0.85f, 0.66f, 0.55f}, {0.45f, 0.6f, 0.85f}, {1, 0.8f, 0.4f}};
    RenderedPicture picture({384, 64},
        [&](double x, double) { return encoded(workingFromSRGB * decoded(colors[int(6 * x)])); });
    const auto colorOf = [&](Patch patch) {
        return cv::mean(picture.render()(cv::Rect(64 * patch + 24, 24, 16, 16)));
    };
    const struct {
        const char* look;
        Patch patch;
        double least, most; // times the red, green and blue of before
    } cases[] = {
        {"Natural", Leaf, 0.9, 1.1},
        {"Deep Green", Leaf, 0.25, 0.75},
        {"Deep Green", Skin, 0.9, 1.1},
        {"Deep Green", Sky, 0.9, 1.1},
        {"Deep Green", Sunset, 0.9, 1.1},
        {"High Contrast", Shade, 0, 0.2},
        {"High Contrast", Wall, 1.04, 1.06},
        {"High Contrast", Skin, 0.85, 1.5},
    };
    for (const auto& [name, patch, least, most] : cases) {
        picture.setFilters({});
        const cv::Scalar before = colorOf(patch);
        picture.setFilters(filtersOf(name));
        const cv::Scalar after = colorOf(patch);
        for (int channel = 0; channel < 3; ++channel) {
            const double change = after[channel] / before[channel];
            EXPECT_GE(change, least) << name << ", patch " << patch << ", channel " << channel;
            EXPECT_LE(change, most) << name << ", patch " << patch << ", channel " << channel;
        }
    }
}
