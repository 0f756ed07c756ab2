#include "export/printing.h"

#include <QPrinter>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QTransform>

#include <gtest/gtest.h>

// Where the page's instructions put the picture, in points from the bottom left.
static QRectF placeOfPicture(const QString& path)
{
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray pdf = file.readAll(), stream = "\nstream\n";
    QString page;
    for (qsizetype at = 0; !page.contains(" Do") && (at = pdf.indexOf(stream, at)) >= 0;) {
        at += stream.size();
        if (pdf[at] == 'x') // compressed; qUncompress wants a size in front
            page = qUncompress(QByteArray("\0\1\0\0", 4) + pdf.mid(at));
    }
    static const QRegularExpression matrix(R"(((?:[-.\d]+ ){6})cm)");
    QTransform place;
    for (const auto& found : matrix.globalMatch(page.section(" Do", 0, 0))) {
        const QStringList n = found.captured(1).split(' ');
        place = QTransform(n[0].toDouble(), n[1].toDouble(), n[2].toDouble(), n[3].toDouble(),
                    n[4].toDouble(), n[5].toDouble())
            * place;
    }
    return place.mapRect(QRectF(0, 0, 1, 1));
}

// The widest margin counts for all sides.
TEST(Printing, FillsThePageBetweenEqualMargins)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("page.pdf");
    const std::pair<QSize, QRectF> cases[]
        = {{{50, 80}, {75, 40, 450, 720}}, {{80, 50}, {40, 237.5, 520, 325}}};
    for (const auto& [size, expected] : cases) {
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFileName(path);
        printer.setPageSize(QPageSize(QSizeF(600, 800), QPageSize::Point));
        printer.setPageMargins({10, 20, 30, 40}, QPageLayout::Point);
        QImage picture(size, QImage::Format_RGB32);
        picture.fill(Qt::red);
        ASSERT_TRUE(printPicture(picture, printer));
        const QRectF place = placeOfPicture(path);
        EXPECT_NEAR(place.left(), expected.left(), 0.2);
        EXPECT_NEAR(place.top(), expected.top(), 0.2);
        EXPECT_NEAR(place.width(), expected.width(), 0.2);
        EXPECT_NEAR(place.height(), expected.height(), 0.2);
    }

    QPrinter printer;
    printer.setOutputFileName("/nowhere/page.pdf");
    EXPECT_FALSE(printPicture(QImage(50, 80, QImage::Format_RGB32), printer));
}
