/*
 * Drives a drop area and the window under it with hand-made drag events, then with a mouse click.
 * One callback may refuse the URLs, the other receives those that are taken. The state of the drop
 * event then has to agree with what was received.
 */
#include "lists/KXSOpenDragView.h"

#include <QApplication>
#include <QDropEvent>
#include <QMimeData>
#include <QPushButton>
#include <QTest>

TEST(KXSOpenDragView, TakesLocalFilesOverItsParent)
{
    QWidget window;
    window.resize(200, 100);
    KXSOpenDragView area(&window);
    area.setGeometry(100, 0, 100, 100);
    window.show();

    QList<QUrl> received;
    area.didReceiveURLs = [&](const QList<QUrl>& urls) { received = urls; };
    // front() on an empty list is undefined, so the area must not ask about one, as in the case
    // with no file.
    area.validateURLs = [](const QList<QUrl>& urls) { return urls.front().path() != "/text"; };

    const QUrl picture = QUrl::fromLocalFile("/picture"), text = QUrl::fromLocalFile("/text");
    const QUrl page("https://example.org/picture");
    const struct {
        const char* what;
        QList<QUrl> urls;
        QPoint place;
        QList<QUrl> expected;
    } cases[] = {
        {"a picture", {picture}, {150, 50}, {picture}},
        {"a picture and a page", {page, picture}, {150, 50}, {picture}},
        {"a page", {page}, {150, 50}, {}},
        {"refused", {text}, {150, 50}, {}},
        {"beside the area", {picture}, {50, 50}, {}},
        {"no file", {}, {150, 50}, {}},
    };
    for (const auto& [what, urls, place, expected] : cases) {
        received.clear();
        QMimeData files;
        files.setUrls(urls);
        QDropEvent drop(place, Qt::MoveAction | Qt::CopyAction, &files, Qt::LeftButton, {});
        drop.setAccepted(false);
        QDragEnterEvent enter(place, drop.possibleActions(), &files, Qt::LeftButton, {});
        // Both events go to the window, in its coordinates. The area begins at x 100, so {150, 50}
        // lies over it and {50, 50} beside it.
        QCoreApplication::sendEvent(&window, &enter);
        QCoreApplication::sendEvent(&window, &drop);
        EXPECT_EQ(received, expected) << what;
        EXPECT_EQ(drop.isAccepted(), !expected.isEmpty()) << what;
        EXPECT_TRUE(expected.isEmpty() || drop.dropAction() == Qt::CopyAction)
            << "the files stay where they are";
    }
}

TEST(KXSOpenDragView, ClicksGoToWhatLiesBelow)
{
    QWidget window;
    window.resize(100, 100);
    QPushButton button(&window);
    button.resize(100, 100);
    // Made after the button, the area lies above it. The click below goes to the native window, so
    // that Qt picks the widget; sent to the button itself, it would bypass the area.
    KXSOpenDragView area(&window);
    area.resize(100, 100);
    window.show();
    int clicks = 0;
    QObject::connect(&button, &QPushButton::clicked, [&] { ++clicks; });
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {50, 50});
    EXPECT_EQ(clicks, 1);
}
