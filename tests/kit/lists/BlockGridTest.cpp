#include "lists/BlockGrid.h"

#include <QScrollBar>

#include <gtest/gtest.h>

TEST(BlockGrid, OnlyBlocksThatShowExist)
{
    struct Blocks : BlockGridDelegate {
        int made = 0;
        int numberOfBlocks() override { return 1001; }
        int leastWidthOfBlocks() override { return 90; }
        int heightOfBlock(int index, int) override { return index == 2 ? 80 : 40; }
        QWidget* viewForBlock(int index) override
        {
            ++made;
            auto* view = new QWidget;
            view->setObjectName(QString::number(index));
            return view;
        }
    } blocks;
    BlockGrid grid;
    grid.setDelegate(&blocks);
    grid.resize(200, 100);
    grid.reloadData();
    grid.show();
    const auto shown = [&] {
        QStringList names;
        for (const QWidget* view : grid.visibleBlocks())
            names << view->objectName();
        return names.join(' ').toStdString();
    };
    EXPECT_EQ(shown(), "0 1 2 3"); // two side by side, the second row is higher
    EXPECT_EQ(grid.visibleBlocks()[3]->geometry().height(), 80);
    EXPECT_EQ(grid.visibleBlocks()[0]->nextInFocusChain(), grid.visibleBlocks()[1]) << "by Tab";

    grid.verticalScrollBar()->setValue(grid.verticalScrollBar()->maximum());
    EXPECT_EQ(shown(), "996 997 998 999 1000");
    EXPECT_LT(blocks.made, 12);
}

TEST(BlockGrid, LowBlocksStandBelowEachOtherBesideAHighOne)
{
    struct Blocks : BlockGridDelegate {
        const std::vector<int> heights{100, 30, 40, 30, 20};
        int numberOfBlocks() override { return int(heights.size()); }
        int leastWidthOfBlocks() override { return 90; }
        int heightOfBlock(int index, int) override { return heights[index]; }
        QWidget* viewForBlock(int) override { return new QWidget; }
    } blocks;
    BlockGrid grid;
    grid.setDelegate(&blocks);
    grid.resize(200, 300);
    grid.reloadData();
    grid.show();
    QList<QRect> places;
    for (const QWidget* block : grid.visibleBlocks())
        places << block->geometry();
    EXPECT_EQ(places,
        (QList<QRect>{{0, 0, 100, 100}, {100, 0, 100, 30}, {100, 30, 100, 70}, {0, 100, 100, 30},
            {100, 100, 100, 30}}));
}
