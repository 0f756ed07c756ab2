#include "notifications/KXObservers.h"

#include "basics/KXWeak.h"
#include "wait.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

struct Base {
    virtual ~Base() = default;
    int number = 0;
};
struct Other {
    virtual ~Other() = default;
    int number = 0;
};
struct Both : Base, Other { };

struct Move {
    QString what;
    int steps = 1;
};
constexpr Notice<Move> moved{"moved"};

template <class Name, class... Value>
concept CanPost = requires(Name name, Value... value)
{
    postNotificationName(name, KXSender(), value...);
};
template <class Name, class Handler>
concept CanHear = requires(KXObservers all, Name name, Handler f)
{
    all.add(name, KXSender(), f);
};

} // namespace

TEST(Notifications, ReachObserversAtOnceInOrder)
{
    KXObservers first, second;
    QStringList heard;
    second.add("Name", {}, [&] { heard << "second"; });
    first.add("Name", {}, [&] { heard << "first"; });
    first.add("Another", {}, [&] { heard << "never"; });

    postNotificationName("Name");
    EXPECT_EQ(heard, QStringList({"second", "first"}));
}

TEST(Notifications, KnowTheirSenderByAnyPointer)
{
    const auto object = std::make_shared<Both>();
    Other* otherBase = object.get();
    Both stranger;
    const struct {
        const char* what;
        KXSender observed, posted;
        int expected;
    } cases[] = {
        {"any sender", {}, &stranger, 1},
        {"the same object", object, object, 1},
        {"another base of it", object, otherBase, 1},
        {"a weak pointer to it", KXWeak<Both>(object), object.get(), 1},
        {"another object", object, &stranger, 0},
        {"no object", object, {}, 0},
        {"an ended object", std::weak_ptr(std::make_shared<Both>()), {}, 0},
    };
    for (const auto& [what, observed, posted, expected] : cases) {
        KXObservers observers;
        int heard = 0;
        observers.add("Name", observed, [&] { ++heard; });
        postNotificationName("Name", posted);
        EXPECT_EQ(heard, expected) << what;
    }
}

TEST(Notifications, ForgetAnEndedObjectWhoseAddressIsUsedAgain)
{
    alignas(Both) std::byte place[sizeof(Both)];
    const auto makeThere = [&] {
        return std::shared_ptr<Both>(new (place) Both, [](Both* object) { object->~Both(); });
    };
    KXObservers observers;
    int heard = 0;
    auto object = makeThere();
    observers.add("Name", object, [&] { ++heard; });
    object.reset();
    object = makeThere();
    postNotificationName("Name", object);
    EXPECT_EQ(heard, 0);
}

TEST(Notifications, AllowEveryChangeDuringAPost)
{
    QStringList heard;
    KXObservers added, removed;
    auto ended = std::make_unique<KXObservers>();
    auto self = std::make_unique<KXObservers>();
    self->add("Name", {}, [&, text = QString("itself")] {
        self.reset();
        heard << text; // what the handler holds lives on while it runs
        ended.reset();
        removed.remove("Name");
        added.add("Name", {}, [&] { heard << "added"; });
    });
    ended->add("Name", {}, [&] { heard << "ended"; });
    removed.add("Name", {}, [&] { heard << "removed"; });

    postNotificationName("Name");
    EXPECT_EQ(heard, QStringList({"itself"}));
    postNotificationName("Name");
    EXPECT_EQ(heard, QStringList({"itself", "added"}));
}

TEST(Notifications, RemoveOnlyWhatIsNamed)
{
    const Both one, two;
    KXObservers observers;
    int ones = 0, twos = 0;
    observers.add("Name", &one, [&] { ++ones; });
    observers.add("Name", &two, [&] { ++twos; });
    observers.remove("Name", &one);
    postNotificationName("Name", &one);
    postNotificationName("Name", &two);
    observers.remove("Name");
    postNotificationName("Name", &two);
    EXPECT_EQ(ones, 0);
    EXPECT_EQ(twos, 1);
}

TEST(Notifications, FromAWorkerComeOnTheMainThread)
{
    KXObservers observers;
    std::thread::id heardOn;
    observers.add("Name", {}, [&] { heardOn = std::this_thread::get_id(); });
    std::thread([] { postNotificationName("Name"); }).join();
    EXPECT_TRUE(processEventsUntil([&] { return heardOn == std::this_thread::get_id(); }));
}

TEST(Notices, BringTheirValueToThoseWhoListen)
{
    const Both one, two;
    QStringList heard;
    KXObservers observers;
    auto ended = std::make_unique<KXObservers>();
    const auto tell = [&](const Move& move) { heard << move.what + QString::number(move.steps); };
    observers.add(moved, &one, tell);
    ended->add(moved, {}, tell);
    observers.add(moved, {}, [&] { heard << "any"; });
    observers.add("moved", {}, [&] { heard << "by name"; });

    postNotificationName(moved, &one, {.what = "left"});
    EXPECT_EQ(heard, QStringList({"left1", "left1", "any", "by name"}));
    heard.clear();
    ended.reset();
    postNotificationName(moved, &two, {.what = "right"});
    EXPECT_EQ(heard, QStringList({"any", "by name"}));
    heard.clear();
    std::thread([&] { postNotificationName(moved, &one, {.what = "up", .steps = 2}); }).join();
    EXPECT_TRUE(heard.isEmpty()) << "the main thread is busy here";
    EXPECT_TRUE(processEventsUntil([&] { return heard.size() == 3; }));
    EXPECT_EQ(heard.first(), "up2");
}

TEST(Notices, LeaveSlipsToTheCompiler)
{
    static_assert(CanPost<Notice<bool>, bool> && !CanPost<Notice<bool>>);
    static_assert(!CanPost<Notice<bool>, int> && !CanPost<Notice<bool>, const char*>);
    static_assert(!CanPost<Notice<Move>, bool> && !CanPost<const char*, bool>);
    static_assert(CanHear<Notice<bool>, void (*)(bool)> && CanHear<Notice<bool>, void (*)()>);
    static_assert(!CanHear<Notice<bool>, void (*)(int)>);
    static_assert(!CanHear<Notice<bool>, void (*)(const Move&)>);
    static_assert(!CanHear<const char*, void (*)(bool)>);
}
