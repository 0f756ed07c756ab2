#include "presets/ThumbnailCache.h"
#include "wait.h"

#include <QDateTime>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class ThumbnailCacheTest : public testing::Test {
protected:
    using Answer = std::optional<KXImage::Ref>;

    void write(QSize size, const QDateTime& changed = QDateTime::currentDateTime())
    {
        QImage image(size, QImage::Format_RGB888);
        image.fill(Qt::gray);
        ASSERT_TRUE(image.save(path));
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::ReadWrite)
            && file.setFileTime(changed, QFileDevice::FileModificationTime));
    }

    static std::shared_ptr<Answer> ask(const QString& ofPath, int maxSide)
    {
        const auto answer = std::make_shared<Answer>();
        ThumbnailCache::getCachedThumbForPath(ofPath, maxSide, [=](const KXImage::Ref& thumbnail) {
            EXPECT_FALSE(answer->has_value()) << "a second answer";
            *answer = thumbnail;
        });
        return answer;
    }
    static KXImage::Ref thumbnail(const QString& ofPath, int maxSide)
    {
        const auto answer = ask(ofPath, maxSide);
        EXPECT_TRUE(processEventsUntil([&] { return answer->has_value(); }));
        return answer->value_or(nullptr);
    }

    const QTemporaryDir folder;
    const QString path = folder.filePath("a.png");
};

TEST_F(ThumbnailCacheTest, ReadsAFileOnce)
{
    write({300, 200});
    const auto first = ask(path, 100), second = ask(path, 50), large = ask(path, 1000);
    ASSERT_TRUE(processEventsUntil([&] { return first->has_value() && large->has_value(); }));
    EXPECT_EQ((**first)->size(), QSizeF(100, 67));
    EXPECT_EQ(*second, *first);
    EXPECT_EQ((**large)->size(), QSizeF(300, 200)); // all that there is

    EXPECT_EQ(*ask(path, 1000), *large); // at once
    EXPECT_EQ(*ask(path, 20), *large);
}

TEST_F(ThumbnailCacheTest, ReadsNothingThatNobodyWaitsFor)
{
    write({300, 200});
    std::stop_source closed;
    int answers = 0;
    for (int i = 0; i < 100; ++i) {
        const QString copy = folder.filePath(QString("%1.png").arg(i));
        ASSERT_TRUE(QFile::copy(path, copy));
        ThumbnailCache::getCachedThumbForPath(
            copy, 100, [&](const KXImage::Ref&) { ++answers; }, closed.get_token());
    }
    closed.request_stop();
    EXPECT_TRUE(thumbnail(path, 100)); // comes last
    EXPECT_LT(answers, 10);
}

TEST_F(ThumbnailCacheTest, ShowsAnEditedFileAnew)
{
    write({30, 20}, QDateTime::currentDateTime().addDays(-1));
    EXPECT_EQ(thumbnail(path, 100)->size(), QSizeF(30, 20));
    write({20, 30});
    EXPECT_EQ(thumbnail(path, 100)->size(), QSizeF(20, 30));
}

TEST_F(ThumbnailCacheTest, AnswersWithoutAPicture)
{
    EXPECT_EQ(*ask(folder.filePath("missing.png"), 100), Answer(nullptr)); // at once
    QFile text(path);
    ASSERT_TRUE(text.open(QFile::WriteOnly) && text.write("no picture") > 0);
    text.close();
    const auto first = ask(path, 50), second = ask(path, 100);
    ASSERT_TRUE(processEventsUntil([&] { return first->has_value() && second->has_value(); }));
    EXPECT_EQ(*first, Answer(nullptr));
    EXPECT_EQ(*second, Answer(nullptr));
}
