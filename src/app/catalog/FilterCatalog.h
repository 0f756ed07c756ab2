#pragma once

#include "layers/KXLayer.h"

// The user has added a filter to a layer, the object, and wants to see it.
inline constexpr Notice<std::shared_ptr<KXLayer>> KXLayerDidAddAdjustLayerNotification{
    "KXLayerDidAddAdjustLayerNotification"};

// The filters that can be added to a layer, in the groups in which photographers look for them.
class FilterCatalog {
public:
    enum Category { All, Favorites, Recent, Essential = 4 }; // and on, as the menu lists them
    struct Group {
        QString title; // empty for a single one
        std::vector<const FilterKind*> filters; // never none
    };

    // With those that are not ready for everybody.
    void setShowsDevelopFilters(bool shows) { m_showsDevelopFilters = shows; }

    std::vector<int> categories() const;
    static QString categoryNameForId(int category);

    // Those that fit the words: first filters that have them side by side.
    std::vector<Group> groups(int category, const KXLayer& layer, const QString& words = {}) const;
    static QString nameOf(const FilterKind& filter, const KXLayer& layer); // localized

    // Makes it the last filter of the layer, and a recent one.
    static std::shared_ptr<KXLayer> addFilter(const FilterKind& filter, const KXLayer::Ref& layer);

private:
    bool m_showsDevelopFilters = false;
};
