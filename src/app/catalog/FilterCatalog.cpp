/*
 * Decides which filters can be offered for a layer, in which groups and order, and adds the chosen
 * one. groups() turns a category into a list of ids, takes the filters of each, and drops those
 * that can't be added or don't match the search. The table of categories links both sides: callers
 * pass ids, while filters name their categories by title. addFilter() changes the layer and the
 * list of recent filters, which groups() reads again at its next call.
 */
#include "catalog/FilterCatalog.h"

#include "catalog/filterLists.h"
#include "history/KXHistoryManager.h"
#include "layers/KXIPEffectsProvider.h"
#include "resources/KXSLocalization.h"

using Filters = std::vector<const FilterKind*>;

struct CategoryKind {
    int id;
    const char* title;
    bool isForDevelopers = false;
};

// The order here is that of categories() and so of the groups. From Essential on, a title must
// equal the one in FilterKind::categories, or the group stays empty.
static constexpr CategoryKind categoryKinds[] = {{FilterCatalog::All, "All"},
    {FilterCatalog::Favorites, "Favorites"}, {FilterCatalog::Recent, "Recent"},
    {FilterCatalog::Essential, "Essential"}, {5, "Issue Fixers"}, {6, "Creative"},
    {7, "Professional"}, {8, "Utility"}, {9, "Veltrix 2019", true}, {10, "Develop", true}};

std::vector<int> FilterCatalog::categories() const
{
    std::vector<int> categories;
    for (const CategoryKind& kind : categoryKinds)
        if (m_showsDevelopFilters || !kind.isForDevelopers)
            categories.push_back(kind.id);
    return categories;
}

QString FilterCatalog::categoryNameForId(int category)
{
    const auto found = std::ranges::find(categoryKinds, category, &CategoryKind::id);
    return found == std::end(categoryKinds) ? QString() : found->title;
}

QString FilterCatalog::nameOf(const FilterKind& filter, const KXLayer& layer)
{
    const bool isOther = layer.isRaw() && !filter.rawName.isEmpty();
    return localized(isOther ? filter.rawName : filter.name);
}

// ---- what there is

static Filters filtersIn(int category)
{
    Filters filters;
    // Favorites and recent filters keep the order of their lists; the other categories are sorted
    // by untranslated name. All would end up with the recent ones here, but groups() replaces it
    // before.
    if (category < FilterCatalog::Essential) {
        for (const QString& identifier :
            category == FilterCatalog::Favorites ? favoriteFilters() : recentFilters())
            filters.push_back(filterKind(identifier));
        return filters;
    }
    for (const FilterKind& filter : filterKinds())
        if (filter.categories.contains(FilterCatalog::categoryNameForId(category)))
            filters.push_back(&filter);
    std::ranges::sort(filters, [](const FilterKind* a, const FilterKind* b) {
        return a->name.compare(b->name, Qt::CaseInsensitive) < 0;
    });
    return filters;
}

// Steps of filters are none themselves. Every photograph has a development, which can only be
// brought back.
static bool canBeAdded(const FilterKind& filter, const KXLayer& layer)
{
    if (filter.isDevelopment)
        return layer.containsDevelop() && layer.subLayers().front()->isHidden();
    return std::ranges::any_of(categoryKinds,
        [&](const CategoryKind& kind) { return filter.categories.contains(kind.title); });
}

// ---- the search

static bool hasText(const FilterKind& filter, const KXLayer& layer, const QString& text)
{
    return FilterCatalog::nameOf(filter, layer).contains(text, Qt::CaseInsensitive)
        || localized(filter.tooltip).contains(text, Qt::CaseInsensitive);
}

static Filters found(Filters filters, const KXLayer& layer, const QString& text)
{
    const QString phrase = text.simplified();
    const QStringList words = phrase.split(' ', Qt::SkipEmptyParts);
    // Every word must be in the name or the tooltip, in whatever order. Filters with the whole
    // phrase then move to the front: for "soft light" one with "light, soft" stays, but behind. An
    // empty search keeps all that can be added, in their order.
    std::erase_if(filters, [&](const FilterKind* filter) {
        return !canBeAdded(*filter, layer) || !std::ranges::all_of(words, [&](const QString& word) {
            return hasText(*filter, layer, word);
        });
    });
    std::ranges::stable_partition(
        filters, [&](const FilterKind* filter) { return hasText(*filter, layer, phrase); });
    return filters;
}

std::vector<FilterCatalog::Group> FilterCatalog::groups(
    int category, const KXLayer& layer, const QString& words) const
{
    std::vector<int> wanted{category};
    // All leaves out the lists of favorites and recent filters; a filter with two categories
    // appears in both groups.
    if (category == All) {
        wanted = categories();
        std::erase_if(wanted, [](int each) { return each < Essential; });
    }
    std::vector<Group> groups;
    for (const int each : wanted)
        if (const Filters filters = found(filtersIn(each), layer, words); !filters.empty())
            groups.push_back({category == All ? categoryNameForId(each) : QString(), filters});
    return groups;
}

// ---- adding

std::shared_ptr<KXLayer> FilterCatalog::addFilter(
    const FilterKind& filter, const KXLayer::Ref& layer)
{
    // A development must exist already, as canBeAdded() makes sure for those from groups(); it is
    // only shown again. The history is registered before the layer changes, yet after the filter
    // is made, whose name it needs.
    const auto added = filter.isDevelopment
        ? layer->developLayer()
        : KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
            filter.identifier, layer);
    if (const auto history = layer->historyManager())
        history->registerHistoryWithActionName(added->name() + ": Added");
    if (filter.isDevelopment)
        added->setHidden(false);
    else
        layer->addLayer(added);
    addRecentFilter(filter.identifier);
    return added;
}
