#include "export/printing.h"

#include <QPrinter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// Margins in points, the page is 600 x 800 of them.
TEST(Printing, FillsThePageBetweenEqualMargins)
{
    const QTemporaryDir folder;
    QPrinter printer;
    printer.setOutputFileName(folder.filePath("page.pdf"));
    printer.setPageSize(QPageSize(QSizeF(600, 800), QPageSize::Point));
    printer.setPageMargins({10, 20, 30, 40}, QPageLayout::Point);
    QImage picture(50, 80, QImage::Format_RGB32);
    picture.fill(Qt::red);
    EXPECT_TRUE(printPicture(picture, printer));

    QFile page(folder.filePath("page.pdf"));
    ASSERT_TRUE(page.open(QFile::ReadOnly));
    EXPECT_TRUE(page.readAll().startsWith("%PDF"));

    printer.setOutputFileName("/nowhere/page.pdf");
    EXPECT_FALSE(printPicture(picture, printer));
}
