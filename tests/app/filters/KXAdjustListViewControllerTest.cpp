#include "../opening/OpeningTest.h"
#include "FilterPanelTest.h"

#include "commands/KXUIReaction.h"
#include "commands/notifications.h"
#include "controls/KXSSegmentedControl.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXLayerMenuController.h"
#include "retouch/resultLayer.h"
#include "theme/theme.h"

#include <QAccessible>
#include <QContextMenuEvent>
#include <QLabel>
#include <QScrollBar>

static const QStringList kFirst{"Tone", "White Balance", "Color", "Denoise"};

TEST_F(FilterPanelTest, ListsTheFiltersOfTheActiveLayer)
{
    EXPECT_EQ(titles().mid(0, 4), kFirst);
    EXPECT_EQ(titles().size(), 24);

    list()->dropItem(3, 0); // as by dragging
    settle();
    EXPECT_EQ(titles().mid(0, 4), QStringList({"Denoise", "Tone", "White Balance", "Color"}));
    list()->dropItem(0, 50); // the last row is no filter
    document->historyManager()->undo();
    settle();
    EXPECT_EQ(titles().mid(0, 4), kFirst);

    filter("WhiteBalance")->setHidden(true);
    layer->removeLayer(filter("Color"));
    settle();
    EXPECT_EQ(titles().mid(0, 3), QStringList({"Tone", "Denoise", "Skin Softener"}));

    document->imageProcessor()->setActiveLayer(document->imageProcessor()->createLayer());
    settle();
    EXPECT_EQ(titles(), QStringList());
}

namespace {

// A photograph with all filters open, and a layer above it that has some of them in other places.
class OpenedPictureTest : public OpeningTest {
protected:
    OpenedPictureTest()
    {
        open({photograph("river.jpg")});
        picture = document()->imageProcessor();
        above = picture->createLayer();
        above->setWorkspace(KXWorkspaceService::loadWorkspaceWithIdentifier("black_and_white"));
        const auto sharpening = picture->activeLayer()->subLayers().back();
        EXPECT_TRUE(QTest::qWaitFor([&] {
            document()->appState()->expandAllFilters();
            return slider(sharpening, "Amount") != nullptr;
        }));
    }

    // In the row of the filter; null where none shows it.
    KXSSliderView* slider(const std::shared_ptr<KXLayer>& filter, const QString& title) const
    {
        auto* list = dynamic_cast<KXSOutlineView*>(window()->findChild<QWidget*>("outlineView"));
        for (auto* item : list->items()) {
            auto* row = dynamic_cast<KXFilterViewController*>(item);
            if (!row || row->filter().layer() != filter)
                continue;
            for (QWidget* view : row->toolContainer->findChildren<QWidget*>("sliderView"))
                if (auto* found = dynamic_cast<KXSSliderView*>(view); found->titleString() == title)
                    return found;
        }
        return nullptr;
    }

    std::shared_ptr<KXImageProcessor> picture;
    std::shared_ptr<KXLayer> above;
};

} // namespace

TEST_F(OpenedPictureTest, ShowsTheFiltersOfAnotherLayerInTheNextFrame)
{
    const QMap<QString, const char*> values{{"HDRBasicAdjustmentLayer", "Exposure"},
        {"ColorAdjustmentLayer", "Saturation"}, {"GlowAdjustmentLayer", "Amount"},
        {"VignetteAdjustmentLayer", "Amount"}, {"SharpenAdjustmentLayer", "Amount"}};
    const auto below = picture->activeLayer();
    double next = 10;
    for (const auto& layer : {above, below, above, below}) {
        picture->setActiveLayer(layer); // and no turn of the main loop
        int count = 0;
        for (const auto& filter : layer->subLayers()) {
            if (!values.contains(filter->identifier()))
                continue;
            const auto value
                = filter->effects().front()->parameterWithIdentifier(values[filter->identifier()]);
            KXSSliderView* shown = slider(filter, value->name());
            ASSERT_TRUE(shown) << filter->name().toStdString();
            EXPECT_EQ(shown->value(), value->value()) << filter->name().toStdString();
            shown->changeValue(++next);
            EXPECT_EQ(value->value(), next) << filter->name().toStdString();
            ++count;
        }
        EXPECT_EQ(count, layer == above ? 3 : 5);
    }
}

TEST_F(FilterPanelTest, ShowsEveryFilterOfAFullLayer)
{
    for (int copies = 0; copies < 40; ++copies)
        row("Haze").filter().duplicateFilter();
    settle();
    auto* last = rowAt(int(layer->subLayers().size()) - 1);
    EXPECT_EQ(last->filter().layer(), layer->subLayers().back());
    EXPECT_TRUE(last->view()->isVisible());
    EXPECT_TRUE(list()->items().back()->view()->isVisible()) << "how strongly all of them work";
}

TEST_F(FilterPanelTest, RemembersWhichFiltersAreOpen)
{
    EXPECT_TRUE(isOpen("Tone"));
    EXPECT_FALSE(isOpen("Haze"));
    QTest::mouseClick(
        window->childAt(row("Tone").toolContainer->mapTo(window, QPoint(2, 2))), Qt::LeftButton);
    QTest::qWait(400);
    EXPECT_TRUE(isOpen("Tone")) << "a click beside the sliders";
    click("Tone");
    click("Haze");
    EXPECT_FALSE(isOpen("Tone"));
    EXPECT_TRUE(isOpen("Haze"));
    layer->setWorkspace(KXWorkspaceService::loadWorkspaceWithIdentifier("landscape"));
    settle();
    EXPECT_FALSE(isOpen("Tone"));
    EXPECT_TRUE(isOpen("Haze"));

    state->setSingleViewMode(true);
    QTest::qWait(400);
    EXPECT_TRUE(isOpen("Tone")) << "the one to begin with";
    EXPECT_FALSE(isOpen("Haze"));
    click("Haze");
    EXPECT_FALSE(isOpen("Tone"));
    state->expandAllFilters();
    QTest::qWait(400);
    EXPECT_FALSE(state->isSingleViewMode());
    EXPECT_TRUE(isOpen("Tone") && isOpen("Haze") && isOpen("Denoise"));
}

TEST_F(FilterPanelTest, SlidersFollowTheHistoryAndLooks)
{
    KXSSliderView& exposure = slider(row("Tone"), "Exposure");
    exposure.dragTo(40);
    EXPECT_EQ(parameter("HDRBasic", "Exposure")->value(), 40);
    document->historyManager()->undo();
    EXPECT_EQ(exposure.value(), 0);
    document->historyManager()->redo();
    EXPECT_EQ(exposure.value(), 40);

    // A look brings filters of its own.
    const auto tone
        = KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
            "HDRBasicAdjustmentLayer", layer);
    tone->effects().front()->parameterWithIdentifier("Exposure")->setValue(-12);
    layer->applyLook({tone}, "look");
    settle();
    EXPECT_EQ(titles(), QStringList("Tone"));
    EXPECT_EQ(slider(row("Tone"), "Exposure").value(), -12);
    slider(row("Tone"), "Exposure").dragTo(7);
    EXPECT_EQ(parameter("HDRBasic", "Exposure")->value(), 7);
}

TEST_F(FilterPanelTest, MakesOneStepOfEachGesture)
{
    KXSSliderView& exposure = slider(row("Tone"), "Exposure");
    const auto history = document->historyManager();
    const qint64 start = history->currentLevelOfHistory();
    exposure.dragTo(40);
    exposure.dragTo(60);
    EXPECT_EQ(history->currentLevelOfHistory(), start + 2);
    history->undo();
    EXPECT_EQ(exposure.value(), 40);

    QTest::keyClick(&exposure, Qt::Key_Right);
    QTest::keyClick(&exposure, Qt::Key_Right);
    EXPECT_EQ(exposure.value(), 42);
    history->undo();
    EXPECT_EQ(exposure.value(), 40);
    EXPECT_EQ(history->redoActionName(), "Exposure");

    auto* footer = dynamic_cast<KXSSliderView*>(
        find<QWidget>("amountContainer")->findChild<QWidget*>("sliderView"));
    footer->dragTo(80);
    footer->dragTo(50);
    history->undo();
    EXPECT_EQ(footer->value(), 80);
}

// Also two of a kind, and after they have changed places.
TEST_F(FilterPanelTest, EachFilterHasItsOwnSliders)
{
    const auto exposure
        = [&](int index) -> KXSSliderView& { return slider(*rowAt(index), "Exposure"); };
    const auto values = [&] {
        QList<double> pairs; // of the picture and of the slider
        for (int index : {0, 1}) {
            const auto& effect = layer->subLayers()[index]->effects().front();
            pairs << effect->parameterWithIdentifier("Exposure")->value()
                  << exposure(index).value();
        }
        return pairs;
    };
    rowAt(0)->filter().duplicateFilter();
    settle();
    exposure(0).dragTo(30);
    exposure(1).dragTo(-30);
    EXPECT_EQ(values(), QList<double>({30, 30, -30, -30}));
    list()->dropItem(0, 1);
    settle();
    EXPECT_EQ(values(), QList<double>({-30, -30, 30, 30}));
    exposure(0).dragTo(5);
    EXPECT_EQ(values(), QList<double>({5, 5, 30, 30}));
    rowAt(0)->filter().removeFilter();
    settle();
    EXPECT_EQ(exposure(0).value(), 30);
}

TEST_F(FilterPanelTest, ARowIsAsHighAsItsTab)
{
    if (!isOpen("Black & White"))
        click("Black & White");
    const QWidget& view = *row("Black & White").view();
    const auto select = [&](const char* tab) {
        postNotificationName(kKXChangeEffectTabGroup, filter("BlackWhite")->effects().front(), tab);
        settle();
        return view.height();
    };
    const int four = select("Warm");
    EXPECT_LT(select("Tone"), four) << "one slider";
    EXPECT_EQ(select("Cool"), four);
}

TEST_F(FilterPanelTest, AClickBringsAFilterBackThatIsOff)
{
    KXFilterViewController& tone = row("Tone");
    slider(tone, "Exposure").dragTo(30);
    tone.headerController().btnEnable->click();
    EXPECT_FALSE(filter("HDRBasic")->isEnabled());
    EXPECT_FALSE(slider(tone, "Exposure").isEnabled());
    QTest::mouseClick(
        window->childAt(slider(tone, "Exposure").mapTo(window, QPoint(9, 9))), Qt::LeftButton);
    EXPECT_TRUE(filter("HDRBasic")->isEnabled());
    EXPECT_TRUE(slider(tone, "Exposure").isEnabled());
    EXPECT_EQ(slider(tone, "Exposure").value(), 30);

    tone.headerController().resetButton->click();
    EXPECT_EQ(slider(tone, "Exposure").value(), 0);
}

TEST_F(FilterPanelTest, TheKeyboardPassesTheSlidersInTheirOrder)
{
    for (const char* later : {"Color Ranges", "Structure"})
        row(later).viewModel->setExpanded(true);
    QTest::qWait(400);
    auto* tabs = dynamic_cast<KXSSegmentedControl*>(find<QWidget>("segmentedControl"));
    tabs->setSelectedSegment(0);
    tabs->action(); // with other sliders
    // Tab alone hides the panels.
    const auto place
        = [this](const QWidget* view) { return view->mapTo(list()->widget(), QPoint()); };
    QWidget* last = find<QWidget>("amountContainer")->findChild<QWidget*>("sliderView");
    last->setFocus(Qt::TabFocusReason);
    QStringList sliders;
    for (; list()->isAncestorOf(last); last = QApplication::focusWidget()) {
        if (auto* slider = dynamic_cast<KXSSliderView*>(last))
            sliders.prepend(slider->titleString());
        const int y = place(last).y();
        press(Qt::Key_Backtab, Qt::ShiftModifier);
        const QWidget* next = QApplication::focusWidget();
        EXPECT_TRUE(!list()->isAncestorOf(next) || place(next).y() <= y)
            << sliders.front().toStdString();
    }
    EXPECT_GT(sliders.size(), 20);
}

TEST_F(FilterPanelTest, TheHeadOfAFilterCanBeUsedByTheKeyboard)
{
    QWidget* const color = row("Color").view()->parentWidget();
    EXPECT_EQ(QAccessible::queryAccessibleInterface(color)->text(QAccessible::Name), "Color");
    color->setFocus(Qt::TabFocusReason);
    QContextMenuEvent key(QContextMenuEvent::Keyboard, {}, {});
    QApplication::sendEvent(color, &key);
    ASSERT_TRUE(row("Color").viewModel->isMenuOpen());
    row("Color").menuController.menu()->hide();
}

TEST_F(FilterPanelTest, HasAMenuForEachFilter)
{
    KXFilterViewController& color = row("Color");
    const auto open = [&] {
        color.menuController.showMenuOn(color.view());
        EXPECT_TRUE(color.viewModel->isMenuOpen());
        return color.menuController.menu();
    };
    const auto choose = [&](const char* title) {
        const auto menu = open();
        for (KXSuperMenuItem* item : menu->itemArray())
            if (item->text() == title)
                menu->choose(item);
        QTest::qWait(10);
        EXPECT_FALSE(color.viewModel->isMenuOpen());
        settle();
    };
    EXPECT_FALSE(open()->itemArray().front()->isEnabled()) << "nothing to reset";
    color.menuController.menu()->hide();
    QTest::qWait(10);

    slider(color, "Saturation").dragTo(50);
    choose("Reset");
    EXPECT_EQ(parameter("Color", "Saturation")->value(), 0);
    choose("Duplicate");
    EXPECT_EQ(titles().mid(2, 3), QStringList({"Color", "Color", "Denoise"}));
    EXPECT_EQ(document->historyManager()->undoActionName(), "Color: Duplicated");
    choose("Delete");
    EXPECT_EQ(titles().mid(2, 2), QStringList({"Color", "Denoise"}));

    const auto late = open();
    color.filter().removeFilter();
    settle();
    late->choose(late->itemArray()[2]);
    settle();
    EXPECT_EQ(titles()[2], "Denoise") << "it was the menu of another filter";
}

TEST_F(FilterPanelTest, KeepsTheBrushInItsPlaceWhileItDrawsTheMaskOfAFilter)
{
    KXFilterViewController& color = row("Color");
    QWidget* const brush = color.headerController().brushButton;
    EXPECT_FALSE(brush->isVisible());
    color.viewModel->setMouseOver(true);
    QCoreApplication::processEvents();
    EXPECT_TRUE(brush->isVisible());
    const QPoint place = brush->pos();
    KXUIReaction(*document).reactionMark(KXUIIdSelectBrush, QVariant::fromValue(filter("Color")));
    EXPECT_TRUE(QTest::qWaitFor([this] { return state->currentMode() == KXModeBrush; }));
    color.viewModel->setMouseOver(false);
    QCoreApplication::processEvents();
    EXPECT_TRUE(brush->isVisible());
    EXPECT_EQ(brush->pos(), place);
}

TEST_F(FilterPanelTest, KnowsUnderThePointerWhenAFilterCanBeReset)
{
    KXFilterViewController& color = row("Color");
    color.viewModel->setMouseOver(true);
    const QAbstractButton& reset = *color.headerController().resetButton;
    EXPECT_FALSE(reset.isEnabled());
    filter("Color")->createMask();
    EXPECT_TRUE(reset.isEnabled());
    enter(KXModeCrop);
    EXPECT_FALSE(reset.isEnabled()) << "the filters wait";
    enter(KXModeHand);
    EXPECT_TRUE(reset.isEnabled());
}

TEST_F(FilterPanelTest, TellsWhenTheyChangeOnlyAPartOfThePicture)
{
    const auto picture = document->imageProcessor();
    EXPECT_FALSE(isShown("partLabel"));
    for (const bool hasHoles : {true, false}) {
        PictureFile file;
        file.profile = ColorProfile::working();
        file.info.size = {60, 40};
        file.pixels = cv::Mat(40, 60, hasHoles ? CV_16UC4 : CV_16UC3, cv::Scalar::all(30000));
        const auto above = *layerWithPicture(file, {});
        picture->addLayer(above, 1);
        picture->setActiveLayer(above);
        EXPECT_EQ(isShown("partLabel"), hasHoles);
    }
}

TEST_F(FilterPanelTest, ShowsTheMaskOfAFilter)
{
    const auto mask = [this](const char* title) {
        return row(title).headerController().view()->findChild<QWidget*>("maskImageView");
    };
    filter("Color")->createMaskAndFillWith(0.5, true);
    EXPECT_TRUE(mask("Color")->isVisible());
    EXPECT_FALSE(mask("Tone")->isVisible());

    QTest::mouseClick(mask("Color"), Qt::LeftButton, Qt::ShiftModifier);
    EXPECT_FALSE(filter("Color")->maskEnabled());
    const QPoint place = mask("Color")->rect().center();
    QContextMenuEvent press(QContextMenuEvent::Mouse, place, mask("Color")->mapToGlobal(place));
    QApplication::sendEvent(mask("Color"), &press);
    auto* menu = dynamic_cast<KXSuperMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->itemArray().front()->text(), "Fill");
    menu->hide();

    list()->dropItem(2, 0); // rows show other filters now
    settle();
    EXPECT_TRUE(mask("Color")->isVisible());
    EXPECT_FALSE(mask("Tone")->isVisible());
}

TEST_F(FilterPanelTest, ResetsAFilterToWhatItWasAtFirst)
{
    const struct {
        const char* what;
        const char *identifier, *title;
        std::function<void(KXLayer&)> change;
    } cases[] = {
        {"a value", "Color", "Color",
            [&](KXLayer&) { parameter("Color", "Saturation")->setValue(30); }},
        {"how it mixes", "Color", "Color",
            [](KXLayer& filter) { filter.setBlendMode(*KXBlendMode::blendModeInstances()[2]); }},
        {"a mask", "Color", "Color", [](KXLayer& filter) { filter.createMask(); }},
        {"switched off", "Color", "Color", [](KXLayer& filter) { filter.setEnabled(false); }},
        {"switched on", "BlackWhite", "Black & White",
            [](KXLayer& filter) { filter.setEnabled(true); }},
    };
    QAbstractButton* const all = find("restartEffectsButton");
    const auto history = document->historyManager();
    for (const auto& [what, identifier, title, change] : cases) {
        const auto changed = filter(identifier);
        const bool wasEnabled = changed->isEnabled();
        KXFilterModel& model = row(title).filter();
        for (const bool isAll : {true, false}) {
            EXPECT_FALSE(model.canReset() || all->isEnabled()) << what;
            change(*changed);
            EXPECT_TRUE(model.canReset() && all->isEnabled()) << what;
            const qint64 level = history->currentLevelOfHistory();
            if (isAll)
                all->click();
            else
                model.resetFilter();
            settle();
            EXPECT_EQ(changed->isEnabled(), wasEnabled) << what;
            EXPECT_EQ(history->currentLevelOfHistory(), level + 1) << what;
            model.resetFilter();
            KXUIReaction(*document).reactionMark(KXUIIdAllFiltersReset);
            EXPECT_EQ(history->currentLevelOfHistory(), level + 1) << "nothing is left to reset";
        }
    }
}

TEST_F(FilterPanelTest, TellsNamesThatAreCut)
{
    KXAdjustListHeaderController& head = row("Split Toning").headerController();
    const auto toolTip = [&] {
        const QPoint place = head.nameButton->geometry().center();
        QHelpEvent rest(QEvent::ToolTip, place, head.view()->mapToGlobal(place));
        QCoreApplication::sendEvent(head.view(), &rest);
        return head.view()->toolTip();
    };
    EXPECT_EQ(toolTip(), "");
    head.blendLabel->setFixedWidth(head.view()->width() - 90);
    EXPECT_TRUE(processEventsUntil([&] { return head.nameButton->isTextCut(); }));
    EXPECT_EQ(toolTip(), "Split Toning");
}

TEST_F(FilterPanelTest, MarksTheFiltersThatChangeThePicture)
{
    const auto marked = [this] {
        QStringList found;
        for (const QString& title : titles()) {
            const QImage name = row(title).headerController().nameButton->grab().toImage();
            for (int place = 0; place < name.width() * name.height(); ++place) {
                if (name.pixelColor(place % name.width(), place / name.width()) == theme().accent) {
                    found << title;
                    break;
                }
            }
        }
        return found;
    };
    EXPECT_EQ(marked(), QStringList());
    filter("BlackWhite")->setEnabled(true);
    parameter("SplitToning", "Balance")->setValue(20);
    EXPECT_EQ(marked(), QStringList("Black & White")) << "no color is chosen yet";
    parameter("SplitToning", "ShadowsSaturation")->setValue(20);
    EXPECT_EQ(marked(), QStringList({"Black & White", "Split Toning"}));
    document->historyManager()->undo();
    filter("BlackWhite")->setEnabled(false);
    EXPECT_EQ(marked(), QStringList());
}

TEST_F(FilterPanelTest, ShowsHowAFilterMixesBeforeOneIsChosen)
{
    const auto history = document->historyManager();
    const qint64 level = history->currentLevelOfHistory();
    const auto menu = KXLayerMenuController::blendModeMenuForLayer(
        filter("Color"), history, [](const KXBlendMode&) {});
    KXSuperMenuItem* multiply = menu->itemArray()[2];
    menu->show(row("Color").view());
    multiply->highlightAction(multiply);
    EXPECT_EQ(row("Color").headerController().blendLabel->text(), "Multiply");
    menu->hide();
    QTest::qWait(10);
    EXPECT_EQ(filter("Color")->blendMode(), KXBlendMode());
    EXPECT_EQ(history->currentLevelOfHistory(), level);

    menu->show(row("Color").view());
    menu->choose(multiply);
    QTest::qWait(10);
    EXPECT_EQ(filter("Color")->blendMode().identifier(), "Multiply");
    EXPECT_EQ(history->currentLevelOfHistory(), level + 1);
}

TEST_F(FilterPanelTest, LeavesTheMaskOfAFilterThatIsRemoved)
{
    const auto processor = document->imageProcessor();
    processor->setEditedLayer(filter("Color"));
    enter(KXModeBrush);
    EXPECT_EQ(processor->editedLayer(), filter("Color"));
    row("Tone").filter().removeFilter();
    EXPECT_TRUE(state->isCurrentMode({KXModeBrush}));
    row("Color").filter().removeFilter();
    EXPECT_TRUE(state->isCurrentMode({KXModeHand}));
    EXPECT_EQ(processor->editedLayer(), nullptr);
}

TEST_F(FilterPanelTest, ScrollsToAnEffectThatTheConsoleMoves)
{
    const auto ask = [&](const char* effect) {
        KXUIReaction(*document).reactionMark(
            KXUIIdChangeFilterTab, QVariantMap{{"effectID", effect}, {"parameterID", "Hue"}});
        QTest::qWait(400);
        return list()->verticalScrollBar()->value();
    };
    window->resize(900, 500);
    const int place = ask("VQRLSharpenEffect");
    EXPECT_GT(place, 0);
    EXPECT_EQ(ask("VQRLToneEffect"), place) << "again too soon";
    QTest::qWait(500);
    EXPECT_EQ(ask("VQRLToneEffect"), 0);
}

TEST_F(FilterPanelTest, ScrollsToTheSlidersOfAFilterThatIsOpened)
{
    window->resize(900, 700);
    list()->scrollRectToVisible(list()->rectOfItem(&row("Sharpen")));
    QTest::qWait(400);
    click("Sharpen");
    const QScrollBar& bar = *list()->verticalScrollBar();
    const QRect opened = list()->rectOfItem(&row("Sharpen"));
    EXPECT_TRUE(processEventsUntil(
        [&] { return bar.value() + list()->viewport()->height() > opened.bottom(); }));
}

TEST_F(FilterPanelTest, AFilterOpensUnderThePointerWhileAnotherCloses)
{
    window->resize(900, 700);
    state->setSingleViewMode(true);
    QTest::qWait(400);
    list()->verticalScrollBar()->setValue(list()->rectOfItem(&row("Haze")).top());
    const auto place = [&] { return row("Haze").view()->mapTo(window, QPoint()); };
    const QPoint before = place();
    click("Haze");
    EXPECT_TRUE(isOpen("Haze") && !isOpen("Tone"));
    EXPECT_EQ(place(), before);
}

TEST_F(FilterPanelTest, AFilterClosesUnderThePointer)
{
    window->resize(900, 700);
    KXFilterViewController& structure = row("Structure");
    structure.viewModel->setExpanded(true);
    QTest::qWait(400);
    list()->scrollRectToVisible(list()->rectOfItem(&structure));
    QTest::qWait(400);
    KXSSliderView& moved = slider(structure, "Structure");
    QTest::mouseClick(&moved, Qt::LeftButton, {}, {200, moved.height() - 8});
    const auto place = [&] { return structure.view()->mapTo(window, QPoint()); };
    const QPoint before = place();
    click("Structure");
    EXPECT_FALSE(isOpen("Structure"));
    EXPECT_EQ(place(), before);
    EXPECT_EQ(QApplication::focusWidget(), structure.view()->parentWidget());
}
