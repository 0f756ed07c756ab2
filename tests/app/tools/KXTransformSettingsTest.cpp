#include "tools/transform/KXTransformSettings.h"

#include "PostedNotifications.h"

TEST(KXTransformSettings, TakesTheRatioWithTheLock)
{
    KXTransformSettings transform;
    PostedNotifications posted(&transform,
        {KXTransformSettingsDidChangeNotification, KXTransformSEttingsLockStatusDidChange});
    transform.setSize({3000, 2000});
    transform.setSize({3000, 2000});
    transform.setLocked(true);
    transform.setLocked(true);
    transform.setAngle(30);
    EXPECT_EQ(transform.aspectRatio(), 1.5);
    EXPECT_EQ(posted.take(),
        QStringList({KXTransformSettingsDidChangeNotification,
            KXTransformSEttingsLockStatusDidChange, KXTransformSettingsDidChangeNotification}));
}
