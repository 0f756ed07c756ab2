#include "controllers/KXAbstractViewController.h"
#include "controllers/KXMainModelViewController.h"
#include "notifications/KXNotification.h"
#include "time/KXTestClock.h"

#include <QLabel>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

class Panel : public KXBundleViewController {
public:
    QLabel* titleLabel = nullptr;
    QStringList calls;

protected:
    QWidget* makeView() override
    {
        auto* panel = new QWidget;
        addOutlet(new QVBoxLayout(panel), titleLabel, "titleLabel");
        return panel;
    }
    void viewDidLoad() override { calls << (titleLabel ? "loaded" : "too early"); }
    void viewWillAppear() override { calls << "will appear"; }
    void viewDidAppear() override { calls << "did appear"; }
    void viewDidDisappear() override { calls << "disappeared"; }
    void viewDidLayout() override { calls << QString("width %1").arg(titleLabel->width()); }
};

struct Document {
    int number = 0;
};

class DocumentPanel : public KXMainModelViewController<Document> {
public:
    QList<int> heard;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override
    {
        const auto document = mainModel.lock();
        return {{"changed", document,
            [this, document](const KXNotification&) { heard << document->number; }}};
    }

protected:
    QWidget* makeView() override { return new QWidget; }
};

class ModelPanel : public KXAbstractViewController<KXAbstractModel> {
public:
    QStringList calls;

protected:
    QWidget* makeView() override { return new QWidget; }
    void configureUI() override { calls << "configure"; }
    void reloadUI() override { calls << "reload"; }
};

} // namespace

TEST(KXBundleViewController, TellsWhatHappensToItsView)
{
    KXTestClock clock;
    Panel panel;
    EXPECT_FALSE(panel.isViewLoaded());

    QWidget* view = panel.view();
    EXPECT_EQ(panel.view()->findChild<QLabel*>("titleLabel"), panel.titleLabel);
    view->layout()->setContentsMargins({});
    view->resize(300, 100);
    view->show();
    clock.advance(0);
    view->resize(400, 100);
    view->hide();
    EXPECT_EQ(panel.calls,
        QStringList(
            {"loaded", "width 300", "will appear", "did appear", "width 400", "disappeared"}));
}

TEST(KXBundleViewController, EndsWithItsViewInAnyOrder)
{
    QPointer<QWidget> view;
    {
        Panel panel;
        view = panel.view();
    }
    EXPECT_FALSE(view);

    Panel panel;
    auto parent = std::make_unique<QWidget>();
    panel.view()->setParent(parent.get());
    parent.reset();
    EXPECT_FALSE(panel.isViewLoaded());
}

TEST(KXBundleViewController, DoesNotHearTheEndOfItsView)
{
    struct Page : Panel {
        explicit Page(std::function<void()> callback)
        {
            const std::function<void()> guarded = m_guard(std::move(callback));
            QObject::connect(view(), &QObject::destroyed, guarded);
        }
    };
    int news = 0; // the page's own members have gone when its view ends
    std::make_unique<Page>([&] { ++news; }).reset();
    EXPECT_EQ(news, 0);
}

TEST(KXMainModelViewController, HearsOnlyOfItsDocument)
{
    const auto first = std::make_shared<Document>(Document{1});
    const auto second = std::make_shared<Document>(Document{2});
    const auto postForBoth = [&] {
        postNotificationName("changed", first);
        postNotificationName("changed", second);
    };
    DocumentPanel panel;
    panel.setMainModel(first);
    panel.setMainModel(first);
    postForBoth();
    panel.setMainModel(second);
    postForBoth();
    panel.setMainModel(nullptr);
    postForBoth();
    EXPECT_EQ(panel.heard, QList<int>({1, 2}));
}

TEST(KXMainModelViewController, HearsNothingWithoutADocument)
{
    class AnySenderPanel : public DocumentPanel {
    public:
        std::vector<KXNotificationObserver> notificationObserversForMainModel() override
        {
            return {{"changed", {}, [this](const KXNotification&) { heard << 0; }}};
        }
    } panel;
    panel.setMainModel(std::make_shared<Document>()); // this document ends at once
    panel.setMainModel(nullptr);
    postNotificationName("changed");
    EXPECT_TRUE(panel.heard.isEmpty());
}

TEST(KXAbstractViewController, FollowsItsViewModel)
{
    const auto first = std::make_shared<KXAbstractModel>();
    const auto second = std::make_shared<KXAbstractModel>();
    ModelPanel panel;
    panel.setViewModel(first);
    first->notifyAboutChanges();
    EXPECT_TRUE(panel.calls.isEmpty()) << "There is no view yet";

    panel.view();
    first->notifyAboutChanges();
    panel.setViewModel(second);
    first->notifyAboutChanges();
    EXPECT_EQ(panel.calls, QStringList({"configure", "reload", "reload", "reload"}));
}
