#include "canvas/KXOverlayPixelsManager.h"

#include "notifications/names.h"

TEST(KXOverlayPixelsManager, MarksWhileOptionAndSliderAreHeld)
{
    KXOverlayPixelsManager manager;
    QList<int> types;
    KXObservers observers;
    observers.add(KXOverlayPixelsTypeDidChangeNotification, &manager, [&](OverlayPixelsType type) {
        types << type;
        EXPECT_EQ(type, manager.overlayPixelsType());
    });
    const auto pressOption = [](bool isPressed) {
        postNotificationName(KXOptionKeyDidChangeStateNotification, {}, isPressed);
    };

    manager.setWhiteOverlaySliderIsDragging(true);
    EXPECT_EQ(types, QList<int>());
    pressOption(true);
    manager.setWhiteOverlaySliderIsDragging(true);
    EXPECT_EQ(types, QList<int>({2}));
    manager.setBlackOverlaySliderIsDragging(true);
    pressOption(false);
    EXPECT_EQ(types, QList<int>({2, 1, 0}));
    pressOption(true);
    manager.setWhiteOverlaySliderIsDragging(false);
    manager.setBlackOverlaySliderIsDragging(false);
    EXPECT_EQ(types, QList<int>({2, 1, 0, 1, 0}));
}
