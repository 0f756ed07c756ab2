#include "effects/KXLUTMappingEffect.h"
#include "RenderedEffect.h"
#include "coloredPicture.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include <sys/stat.h>

class KXLUTMappingEffectTest : public testing::Test {
protected:
    // Three colors of sRGB and a green far beyond it.
    const Tile picture = coloredPicture(40, 10, [](float x, float) {
        const Color sRGB[] = {{0.5f, 0.5f, 0.5f}, {0.7f, 0.4f, 0.3f}, {0.3f, 0.5f, 0.7f}};
        return x < 0.75f ? encoded(workingFromSRGB * decoded(sRGB[int(x * 4)])) : Color{0, 1, 0};
    });

    Tile mapped(
        const QByteArray& table, std::map<std::string, RenderedEffect::Setting> settings = {})
    {
        QFile file(m_folder.filePath("table.cube"));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(table);
        file.close();
        settings["Texture"] = {0, {}, file.fileName()};
        RenderedEffect effect("VQRLLUTMappingEffect", settings);
        EXPECT_FALSE(effect.isNeutral());
        effect.look(picture);
        return effect.picture(picture);
    }

    // A table of 2 steps for each channel.
    static QByteArray cube(const std::function<Color(Color)>& map)
    {
        QByteArray text = "LUT_3D_SIZE 2\n";
        for (int i = 0; i < 8; ++i) {
            const Color c = map({float(i & 1), float(i >> 1 & 1), float(i >> 2)});
            text += QString("%1 %2 %3\n").arg(c.r).arg(c.g).arg(c.b).toLatin1();
        }
        return text;
    }

private:
    QTemporaryDir m_folder;
};

TEST_F(KXLUTMappingEffectTest, MapsColorsOfSRGB)
{
    const QByteArray same = cube([](Color c) { return c; });
    const QByteArray swapped = cube([](Color c) { return Color{c.b, c.g, c.r}; });
    const Tile unchanged = mapped(same), exchanged = mapped(swapped);
    const auto sRGBAt = [](const Tile& tile, int x) {
        return encoded(sRGBFromWorking * decoded(colorAt(tile, x, 5)));
    };
    for (const int x : {5, 15, 25}) {
        const Color before = sRGBAt(picture, x), other = sRGBAt(exchanged, x);
        EXPECT_NEAR(sRGBAt(unchanged, x).r, before.r, 0.002);
        EXPECT_NEAR(other.r, before.b, 0.002);
        EXPECT_NEAR(other.b, before.r, 0.002);
    }
    // A little of a table must not pull strong colors into sRGB at once.
    const double little = meanDifference(mapped(same, {{"Amount", {1}}}), picture);
    EXPECT_LT(little, meanDifference(unchanged, picture) / 5);
}

TEST_F(KXLUTMappingEffectTest, LeavesThePictureAloneWhereATableIsDamaged)
{
    const struct {
        const char* what;
        QByteArray table;
    } tables[] = {
        {"empty", ""},
        {"no table", QByteArray(1000, '\x7f')},
        {"cut off", "LUT_3D_SIZE 33\n0 0 0\n"},
        {"huge", "LUT_3D_SIZE 100000\n0 0 0\n"},
        {"less than nothing", "LUT_3D_SIZE -2\n0 0 0\n"},
        {"no numbers", cube([](Color) {
             return Color{NAN, NAN, NAN};
         })},
    };
    for (const auto& [what, table] : tables)
        EXPECT_LT(meanDifference(mapped(table).inside(QRect(0, 0, 30, 10)),
                      picture.inside(QRect(0, 0, 30, 10))),
            0.001)
            << what;

    const QTemporaryDir folder;
    const QString pipe = folder.filePath("pipe.cube"); // it would wait for a writer
    ASSERT_EQ(mkfifo(QFile::encodeName(pipe), 0600), 0);
    EXPECT_FALSE(readLookupTable(pipe));
}
