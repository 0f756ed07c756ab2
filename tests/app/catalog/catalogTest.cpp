#include "../filters/FilterPanelTest.h"

#include "catalog/KXEffectSelectionController.h"
#include "catalog/filterLists.h"
#include "files/KXFileManager.h"
#include "propertylists/KXPropertyList.h"

#include <QScrollBar>

namespace {

QStringList namesIn(const std::vector<FilterCatalog::Group>& groups)
{
    QStringList names;
    for (const auto& group : groups) {
        if (!group.title.isEmpty())
            names << group.title.toUpper();
        for (const FilterKind* filter : group.filters)
            names << filter->name;
    }
    return names;
}

void writeList(const char* name, const QVariant& list)
{
    const QString folder = KXFileManager::containerDirectory() + '/' + name;
    EXPECT_TRUE(KXFileManager::createDirectoryAtPath(folder));
    EXPECT_TRUE(KXPropertyList::write(list, folder + '/' + name + ".plist"));
}

class CatalogTest : public FilterPanelTest {
protected:
    CatalogTest()
    {
        for (const char* list : {"Favorites", "Recents"})
            writeList(list, QVariantList());
        press(Qt::Key_L, Qt::ControlModifier);
        EXPECT_TRUE(isShown("filtersCatalogContainer"));
    }

    QList<QLabel*> names() const
    {
        return find<QWidget>("filtersCatalogContainer")->findChildren<QLabel*>("lblItemName");
    }
    QWidget* row(const QString& name) const
    {
        const auto all = names();
        const auto found = std::ranges::find(all, name, &QLabel::text);
        return found == all.end() ? nullptr : (*found)->parentWidget();
    }
    QScrollArea* rows() const
    {
        return find<QWidget>("filtersCatalogContainer")->findChild<QScrollArea*>("tableView");
    }
    QPoint placeOf(const QString& name) const // which is scrolled to
    {
        rows()->ensureWidgetVisible(row(name), 0, 0);
        return row(name)->mapTo(window, QPoint(20, 9));
    }
    void add(const QString& name)
    {
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, placeOf(name));
        settle();
    }
};

}

TEST(FilterCatalog, FindsFiltersByTheirWords)
{
    const auto picture = loadedPicture({60, 40});
    const KXLayer& layer = *picture->activeLayer();
    FilterCatalog catalog;
    const auto found = [&](const QString& words) {
        return namesIn(catalog.groups(FilterCatalog::All, layer, words));
    };
    const QStringList all = found("");
    EXPECT_EQ(all.mid(0, 7),
        QStringList(
            {"ESSENTIAL", "Color", "Curves", "Structure", "Tone", "Vignette", "White Balance"}));
    EXPECT_EQ(found("blur").mid(0, 2), QStringList({"CREATIVE", "Focus Blur"}));
    EXPECT_FALSE(all.contains("Develop")) << "every photograph has one";
    EXPECT_EQ(found("  film   GRAIN "), QStringList({"CREATIVE", "Film Grain"}));
    EXPECT_EQ(found("grain removes"), QStringList({"ISSUE FIXERS", "Denoise"}));
    EXPECT_EQ(found("grain nonsense"), QStringList());

    catalog.setShowsDevelopFilters(true);
    EXPECT_EQ(
        found("focus blur"), QStringList({"CREATIVE", "Focus Blur", "VELTRIX 2019", "Focus Blur"}));
    picture->activeLayer()->developLayer()->setHidden(true);
    EXPECT_EQ(found("perspective"), QStringList({"ESSENTIAL", "Develop", "DEVELOP", "Develop"}));
}

TEST_F(CatalogTest, KeepsWhatWasMarkedAndAdded)
{
    for (int i = 0; i < 17; ++i)
        addRecentFilter(filterKinds()[i].identifier);
    addRecentFilter(filterKinds()[5].identifier);
    EXPECT_EQ(recentFilters().size(), 15);
    EXPECT_EQ(recentFilters().front(), filterKinds()[5].identifier);

    const QVariantMap known{{"Identifier", "GlowAdjustmentLayer"}, {"Name", "Glow"}};
    writeList("Favorites",
        QVariantList{known, "damage", QVariantMap{{"Identifier", "NoSuchAdjustmentLayer"}}, known});
    EXPECT_EQ(favoriteFilters(), QStringList("GlowAdjustmentLayer"));
    setFavoriteFilter("ColorAdjustmentLayer", true);
    EXPECT_EQ(favoriteFilters(), QStringList({"GlowAdjustmentLayer", "ColorAdjustmentLayer"}));
    setFavoriteFilter("GlowAdjustmentLayer", false);
    EXPECT_EQ(favoriteFilters(), QStringList("ColorAdjustmentLayer"));
}

TEST_F(CatalogTest, AddsFiltersToTheActiveLayer)
{
    layer->setWorkspace(KXWorkspaceService::loadEmptyWorkspace());
    settle();
    EXPECT_EQ(titles(), QStringList());
    const qint64 before = document->historyManager()->currentLevelOfHistory();
    for (const char* name : {"Glow", "Vignette", "Glow"})
        add(name);
    EXPECT_EQ(titles(), QStringList({"Glow", "Vignette", "Glow"}));
    EXPECT_EQ(document->historyManager()->currentLevelOfHistory(), before + 3);
    EXPECT_TRUE(rowAt(2)->toolContainer->isVisible());
    EXPECT_EQ(recentFilters(), QStringList({"GlowAdjustmentLayer", "VignetteAdjustmentLayer"}));
    press(Qt::Key_Z, Qt::ControlModifier);
    settle();
    EXPECT_EQ(titles(), QStringList({"Glow", "Vignette"}));

    // Pressed on one row and let go on another, it is the latter.
    QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, placeOf("Color"));
    QTest::mouseMove(window->windowHandle(), placeOf("Tone"));
    QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, placeOf("Tone"));
    settle();
    EXPECT_EQ(titles(), QStringList({"Glow", "Vignette", "Tone"}));
}

TEST_F(CatalogTest, BringsBackAHiddenDevelopment)
{
    layer->developLayer()->setHidden(true);
    QTest::keyClicks(find<QLineEdit>("searchField"), "perspective");
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, placeOf("Develop"));
    EXPECT_FALSE(layer->developLayer()->isHidden());
    EXPECT_EQ(document->historyManager()->undoActionName(), "Develop: Added");
    EXPECT_EQ(row("Develop"), nullptr) << "it can't be added again";
}

TEST_F(CatalogTest, ChoosesOnlyWhatThePointerShows)
{
    layer->setWorkspace(KXWorkspaceService::loadEmptyWorkspace());
    settle();
    find("tooltipBtn")->setChecked(true);
    QWindow* screen = window->windowHandle();
    QTest::mouseDClick(screen, Qt::LeftButton, {}, placeOf("Glow"));
    settle();
    EXPECT_EQ(titles(), QStringList("Glow"));
    EXPECT_NE(find<QWidget>("tooltipContainer"), nullptr);
    QTest::mouseMove(screen, QPoint(100, 300));
    EXPECT_EQ(find<QWidget>("tooltipContainer"), nullptr);

    // Other rows lie above the list when it is scrolled.
    auto* list = rows();
    list->verticalScrollBar()->setValue(list->verticalScrollBar()->maximum());
    for (const int above : {8, 44}) {
        QTest::mousePress(screen, Qt::LeftButton, {}, list->mapTo(window, QPoint(20, 100)));
        QTest::mouseMove(screen, list->mapTo(window, QPoint(20, -above)));
        QTest::mouseRelease(screen, Qt::LeftButton, {}, list->mapTo(window, QPoint(20, -above)));
    }
    settle();
    EXPECT_EQ(titles(), QStringList("Glow"));
}

TEST_F(CatalogTest, GoesOnSearchingAfterAClick)
{
    layer->setWorkspace(KXWorkspaceService::loadEmptyWorkspace());
    settle();
    const auto type = [](const char* text) {
        QTest::keyClicks(QApplication::focusWidget(), text); // of commands, where no text has them
    };
    type("glow");
    add("Glow");
    type("curves");
    EXPECT_TRUE(state->isCurrentMode({KXModeHand}));
    ASSERT_EQ(names().size(), 1);
    EXPECT_EQ(names().front()->text(), "Curves");

    press(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(find<QLineEdit>("searchField")->text(), "glow") << "first what was typed last";
    press(Qt::Key_Z, Qt::ControlModifier);
    settle();
    EXPECT_EQ(titles(), QStringList()) << "then the filter";

    find("tooltipBtn")->click();
    EXPECT_TRUE(find<QLineEdit>("searchField")->hasFocus());
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {100, 300});
    EXPECT_FALSE(find<QLineEdit>("searchField")->hasFocus()) << "the keys are the picture's again";
}

TEST_F(CatalogTest, FindsWhileOneTypesAndClosesByEscape)
{
    auto* field = find<QLineEdit>("searchField");
    EXPECT_TRUE(field->hasFocus());
    QTest::keyClicks(field, "soft li");
    ASSERT_EQ(names().size(), 1);
    EXPECT_EQ(names().front()->text(), "Glow");
    QTest::keyClicks(field, "xyz");
    EXPECT_TRUE(find<QLabel>("nothingFoundLabel")->isVisible());
    press(Qt::Key_Escape);
    EXPECT_FALSE(isShown("filtersCatalogContainer"));
    EXPECT_FALSE(find("addFiltersButton")->isChecked());

    find("addFiltersButton")->click();
    EXPECT_GT(names().size(), 20) << "the search starts anew";
    EXPECT_FALSE(field->actions().back()->isVisible()) << "nothing to clear";
    list()->setFocus();
    press(Qt::Key_Escape);
    EXPECT_FALSE(isShown("filtersCatalogContainer"));

    find("addFiltersButton")->click();
    enter(KXModeCrop);
    EXPECT_FALSE(isShown("filtersCatalogContainer"));
    enter(KXModeHand);

    find("addFiltersButton")->click();
    state->setAdjustersVisible(false);
    EXPECT_FALSE(state->isFilterCatalogVisible());
    enter(KXModeCrop);
    enter(KXModeHand);
    state->setAdjustersVisible(true);
    find("addFiltersButton")->click();
    EXPECT_TRUE(state->isFilterCatalogVisible());
}
