#include "files/MappedReading.h"

#include <QTemporaryFile>

#include <gtest/gtest.h>

TEST(MappedReading, FindsZerosWhereTheFileHasGone)
{
    QTemporaryFile file;
    ASSERT_TRUE(file.open() && file.write(QByteArray(100000, 'x')) == 100000 && file.flush());
    const volatile uchar* content = file.map(0, 100000);
    ASSERT_TRUE(content && file.resize(10));
    const MappedReading reading;
    EXPECT_EQ(content[5], 'x');
    EXPECT_EQ(content[99999], 0);
}
