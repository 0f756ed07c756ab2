#pragma once

#include "effects/Effect.h"

#include <opencv2/imgproc.hpp>

#include <map>

// Renders one effect on small pictures as it is done with large ones: tile by tile, each with the
// surroundings that the effect asks for.
class RenderedEffect {
public:
    struct Setting {
        double value = 0;
        QVariant data = {};
        QString file = {};
    };

    RenderedEffect(const char* identifier, const std::map<std::string, Setting>& settings)
        : m_kind(*effectKind(identifier))
    {
        std::vector<EffectValues::Value> values;
        for (const ParameterKind& parameter : m_kind.parameters) {
            const std::string name = parameter.identifier.toStdString();
            EffectValues::Value value{name, parameter.defaultValue, parameter.defaultValue};
            if (const auto found = settings.find(name); found != settings.end()) {
                value.value = found->second.value;
                value.data = found->second.data;
                value.dataType = value.data.isValid() ? parameter.dataType : DataType::None;
                value.file = found->second.file;
            }
            values.push_back(value);
        }
        m_values = EffectValues(values);
    }

    PictureInfo info; // of the photograph
    QRect crop; // in its pixels; none: all of it is shown

    bool isNeutral() const { return m_kind.isNeutral(m_values); }

    // A photographer crops and turns the picture, which may change the values of the effect.
    void changeView(const Tile& fullSize, QRect newCrop, int orientation)
    {
        const Place before = placeOf(fullSize, 1);
        crop = newCrop;
        info.orientation = orientation;
        const auto changed = m_kind.keepPlace(m_values, before, placeOf(fullSize, 1));
        auto values = m_values.all();
        for (size_t i = 0; i < values.size(); ++i) {
            const ParameterKind& parameter = m_kind.parameters[i];
            values[i].value = std::clamp(changed.value(parameter.identifier, values[i].value),
                parameter.minValue, parameter.maxValue);
        }
        m_values = EffectValues(values);
    }

    // The picture at full size decides what the effect learns about it; then any size is rendered.
    void look(const Tile& fullSize)
    {
        const double mapScale = std::min(1., 1024. / std::max(fullSize.width(), fullSize.height()));
        const Tile map = reduced(fullSize, mapScale);
        if (m_kind.prepare)
            m_work = m_kind.prepare(m_values,
                {info, map, placeOf(map, mapScale), [&] { return std::vector{fullSize}; }});
        else
            m_work
                = [this](const Place& place, Tile& tile) { m_kind.apply(m_values, place, tile); };
    }

    Tile picture(const Tile& source, double scale = 1) const
    {
        return part(source, source.rect(), scale);
    }

    Tile part(const Tile& source, QRect rect, double scale = 1) const
    {
        const Place place = placeOf(source, scale);
        const int reach = m_kind.reach ? m_kind.reach(m_values, place) : 0;
        Tile tile
            = source.inside(rect.adjusted(-reach, -reach, reach, reach) & source.rect()).clone();
        convert(tile, TileColors::Encoded, m_kind.colors);
        m_work(place, tile);
        convert(tile, m_kind.colors, TileColors::Encoded);
        return tile.inside(rect);
    }

    static Tile reduced(const Tile& source, double scale)
    {
        Tile small;
        for (int channel = 0; channel < 3; ++channel)
            cv::resize(
                source.planes[channel], small.planes[channel], {}, scale, scale, cv::INTER_AREA);
        return small;
    }

private:
    Place placeOf(const Tile& picture, double scale) const
    {
        if (crop.isEmpty())
            return {scale, picture.rect().size(), picture.rect().size(), {}, info.orientation};
        return {scale, picture.rect().size(), QSizeF(crop.size()) * scale,
            QTransform::fromTranslate(-crop.x() * scale, -crop.y() * scale), info.orientation};
    }

    const EffectKind& m_kind;
    EffectValues m_values;
    TileWork m_work;
};
