#include "models/KXAbstractModel.h"

#include "wait.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

class Lamp : public KXAbstractModel {
public:
    class Observer : public KXModelObserver {
    public:
        virtual void lampDidChange(Lamp*, const QString& /*color*/) { }
    };
    void shine(const QString& color)
    {
        notifyObserversWithSelector(&Observer::lampDidChange, color);
    }
};

struct Watcher : Lamp::Observer {
    std::function<void(QString)> heard;
    void lampDidChange(Lamp*, const QString& color) override { heard(color); }
    void handleChangesWith(KXAbstractModel*) override { heard("changed"); }
};

} // namespace

TEST(KXAbstractModel, TellsEachObserverOnceInOrder)
{
    QStringList heard;
    Lamp lamp;
    KXModelObserver plain; // has no method for lamps
    Watcher first, second;
    first.heard = [&](const QString& text) { heard << "first " + text; };
    second.heard = [&](const QString& text) { heard << "second " + text; };
    for (KXModelObserver* observer : {&plain, static_cast<KXModelObserver*>(&second),
             static_cast<KXModelObserver*>(&first), static_cast<KXModelObserver*>(&second)})
        lamp.addObserver(observer);
    lamp.shine("red");
    lamp.removeObserver(&second);
    lamp.notifyAboutChanges();
    EXPECT_EQ(heard, QStringList({"second red", "first red", "first changed"}));
}

TEST(KXAbstractModel, AllowsObserversAndModelToEndMeanwhile)
{
    QStringList heard;
    auto lamp = std::make_unique<Lamp>();
    auto ended = std::make_unique<Watcher>();
    Watcher first, last;
    first.heard = [&](const QString&) {
        heard << "first";
        ended.reset();
    };
    ended->heard = [&](const QString&) { heard << "ended"; };
    last.heard = [&](const QString&) {
        heard << "last";
        lamp.reset();
    };
    Watcher never;
    never.heard = [&](const QString&) { heard << "of an ended lamp"; };
    for (Watcher* watcher : {&first, ended.get(), &last, &never})
        lamp->addObserver(watcher);
    lamp->shine("red");
    EXPECT_EQ(heard, QStringList({"first", "last"}));
}

TEST(KXAbstractModel, TellsOnTheMainThread)
{
    Lamp lamp;
    Watcher watcher;
    bool onMainThread = false;
    watcher.heard = [&](const QString&) { onMainThread = isMainThread(); };
    lamp.addObserver(&watcher);
    std::thread([&] { lamp.shine("red"); }).join();
    EXPECT_TRUE(processEventsUntil([&] { return onMainThread; }));
}
