// Shows every control of the kit in every state:
//
//     gallery [--page TITLE] [--open NAME] [--size WIDTHxHEIGHT] [--shot FILE.png]
//
// With a shot it shows the page, keeps a picture of the whole screen and ends. QT_SCALE_FACTOR
// gives the device pixel ratio.

#include "pages.h"

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXWidgetDialogs.h"
#include "theme/theme.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QHBoxLayout>
#include <QLabel>
#include <QListWidget>
#include <QMainWindow>
#include <QScreen>
#include <QScrollArea>
#include <QStackedWidget>
#include <QTemporaryDir>
#include <QTimer>

// Pages register from initialisers of static variables in other files, and C++ fixes no order
// between files. A static inside a function is built at its first call, so the list exists
// whichever page comes first.
static QList<GalleryPage>& pages()
{
    static QList<GalleryPage> all;
    return all;
}

// Keeps the list sorted by title at each insertion, so the order of registration does not matter:
// "Lists" added after "Palette" still goes before it.
bool addGalleryPage(GalleryPage page)
{
    const auto place = std::ranges::lower_bound(pages(), page.title, {}, &GalleryPage::title);
    pages().insert(place, std::move(page));
    return true;
}

QWidget* galleryGroup(const QString& title, const QList<QWidget*>& views)
{
    auto* group = new QWidget;
    auto* rows = new QVBoxLayout(group);
    rows->setContentsMargins({});
    rows->setSpacing(theme().spacing);
    auto* label = new QLabel(title.toUpper());
    label->setFont(kitFont(11, QFont::DemiBold));
    label->setStyleSheet("color: " + theme().secondaryText.name());
    rows->addWidget(label);
    for (QWidget* view : views)
        rows->addWidget(view);
    return group;
}

static QWidget* scrolled(QWidget* page)
{
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setWidget(page);
    return area;
}

static QWidget* makeContent(const QString& firstPage)
{
    auto* content = new QWidget;
    auto* columns = new QHBoxLayout(content);
    auto* titles = new QListWidget;
    auto* stack = new QStackedWidget;
    titles->setFixedWidth(150);
    columns->addWidget(titles);
    columns->addWidget(stack);
    // Titles, stack and pages() share one order. The row number therefore serves as index in all
    // three, here and in openOnPage().
    for (const GalleryPage& page : pages()) {
        titles->addItem(page.title);
        stack->addWidget(scrolled(page.make()));
    }
    QObject::connect(
        titles, &QListWidget::currentRowChanged, stack, &QStackedWidget::setCurrentIndex);
    // The match ignores case but needs the whole title: "menus" finds "Menus", "menu" finds
    // nothing and the first page is chosen.
    const auto found = titles->findItems(firstPage, Qt::MatchFixedString);
    titles->setCurrentItem(found.value(0, titles->item(0)));
    return content;
}

// The cast relies on makeContent() wrapping each page with scrolled(). A page without an open
// function is left as it is.
static void openOnPage(const QMainWindow& window, const QString& name)
{
    auto* stack = window.findChild<QStackedWidget*>();
    const GalleryPage& page = pages()[stack->currentIndex()];
    if (page.open && !name.isEmpty())
        page.open(static_cast<QScrollArea*>(stack->currentWidget())->widget(), name);
}

int main(int argc, char** argv)
{
    // The variable must be set before anything looks up the data folder. The folder is declared
    // before the application, so it is removed after the application is gone.
    const QTemporaryDir userData;
    qputenv("XDG_DATA_HOME", userData.path().toUtf8());
    QApplication application(argc, argv);
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    // Must precede makeContent(): widgets copy theme colors into style sheets while they are
    // built.
    useDarkTheme();

    QCommandLineParser parser;
    parser.addOptions({{"page", "", "title"}, {"open", "", "name"},
        {"size", "", "width x height", "1200x800"}, {"shot", "", "file"}});
    parser.process(application);

    QMainWindow window;
    window.setCentralWidget(makeContent(parser.value("page")));
    const QStringList sides = parser.value("size").split('x');
    window.resize(sides.value(0).toInt(), sides.value(1).toInt());
    window.show();

    // The delays are ordered: the window appears, at 300 ms the requested control opens, and at
    // 1200 ms the picture is taken with it.
    QTimer::singleShot(300, &window, [&] { openOnPage(window, parser.value("open")); });
    if (parser.isSet("shot")) {
        QTimer::singleShot(1200, &window, [&] {
            // Window 0 means the screen, so menus, which are windows of their own, are included. A
            // failed save ends the program with 1.
            const bool isKept = window.screen()->grabWindow(0).save(parser.value("shot"));
            QApplication::exit(isKept ? 0 : 1);
        });
    }
    return QApplication::exec();
}
