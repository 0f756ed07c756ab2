#include "merge/PreviewGrid.h"

#include <gtest/gtest.h>

TEST(PreviewGrid, ShowsAllPicturesAsLargeAsTheyFit)
{
    const struct {
        const char* what;
        int count;
        QSizeF picture;
        QSize area;
        int columns, rows;
    } cases[] = {
        {"one as wide as the area", 1, {3000, 2000}, {600, 900}, 1, 1},
        {"one as high as the area", 1, {3000, 2000}, {1400, 500}, 1, 1},
        {"side by side where the area is low", 3, {3000, 2000}, {1400, 700}, 3, 1},
        {"one above the other where it is high", 2, {3000, 2000}, {600, 900}, 1, 2},
        {"an open last row", 5, {3000, 2000}, {1400, 760}, 3, 2},
        {"no row too many", 5, {2000, 3000}, {1400, 760}, 5, 1},
        {"many", 200, {3000, 2000}, {1000, 600}, 20, 10},
        {"strips", 3, {50, 12000}, {800, 500}, 3, 1},
        {"no room", 2, {3000, 2000}, {10, 10}, 2, 1},
    };
    for (const auto& [what, count, picture, area, columns, rows] : cases) {
        const PreviewGrid grid = PreviewGrid::fitting(count, picture, area);
        EXPECT_EQ(grid.columns, columns) << what;
        EXPECT_EQ(grid.rows, rows) << what;
        const QSize used(columns * grid.cell.width() + (columns - 1) * PreviewGrid::spacing,
            rows * grid.cell.height() + (rows - 1) * PreviewGrid::spacing);
        if (area.width() > 100) {
            EXPECT_LE(used.width(), area.width()) << what;
            EXPECT_LE(used.height(), area.height()) << what;
            EXPECT_GT(grid.cell.width(), 40) << what << ": labels need room";
        }
    }
}
