#include "picturefiles/TextureCache.h"

#include <QTemporaryDir>

class TextureCacheTest : public testing::Test {
protected:
    void write(const QString& path, const QByteArray& content)
    {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
    }

    QByteArray read(const QString& path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("unreadable");
    }

    QTemporaryDir folder, outside;
    const QString original = outside.filePath("look.cube");
    TextureCache cache{[this] { return folder.path(); }};
};

TEST_F(TextureCacheTest, KeepsACopyThatOutlivesTheOriginal)
{
    EXPECT_EQ(cache.update(original), "");
    write(original, "one");
    EXPECT_EQ(cache.cachedPath(original), "");
    const QString copy = cache.update(original);
    EXPECT_TRUE(copy.endsWith(".cube"));
    EXPECT_EQ(cache.cachedPath(original), copy);
    EXPECT_EQ(cache.cachedPath(copy), copy);
    EXPECT_EQ(cache.update(copy), copy);

    write(original, "another one");
    EXPECT_EQ(cache.update(original), copy);
    EXPECT_EQ(read(copy), "another one");

    QFile::remove(original);
    EXPECT_EQ(cache.update(original), copy);
    EXPECT_EQ(read(copy), "another one");
    EXPECT_EQ(cache.files().size(), 1);
}

TEST_F(TextureCacheTest, TakesOverStoredCopies)
{
    write(folder.filePath("kept.cube"), "kept");
    cache.add({{original, "kept.cube"}, {"/gone", "gone.cube"}});
    EXPECT_EQ(cache.cachedPath(original), folder.filePath("kept.cube"));
    EXPECT_EQ(cache.cachedPath("/gone"), ""); // left out of the document
}
