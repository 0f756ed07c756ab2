#include "classes/classes.h"

#include "classes/KXBaseInjectorService.h"

#include <gtest/gtest.h>

namespace {

struct KXPanel {
    virtual ~KXPanel() = default;
    virtual QString name() const { return "panel"; }
};
struct KXLyrPanel : KXPanel {
    QString name() const override { return "product's panel"; }
};
struct KXPlain { };

const bool registered = registerClass<KXLyrPanel, KXPanel>();

} // namespace

TEST(Classes, AreMadeByName)
{
    ASSERT_TRUE(registered);
    EXPECT_EQ(makeInstanceOfClass<KXPanel>("KXLyrPanel")->name(), "product's panel");
    EXPECT_EQ(makeInstanceOfClass<KXPanel>("KXUnknown"), nullptr);
    EXPECT_EQ(makeInstanceOfClass<KXPlain>("KXLyrPanel"), nullptr) << "of another base";
}

TEST(Classes, GiveWayToTheProductsOwnVersion)
{
    const struct {
        const char *name, *expected;
    } cases[] = {{"KXDocument", "KXLyrDocument"}, {"KXLyrDocument", "KXLyrDocument"},
        {"HWKXKXThing", "HWKXLyrKXThing"}, {"Window", "Window"}};
    for (const auto& [name, expected] : cases)
        EXPECT_EQ(properClassName(name), expected);

    EXPECT_EQ(newInstance<KXPanel>()->name(), "product's panel");
    EXPECT_NE(newInstance<KXPlain>(), nullptr) << "has no other version";
}

TEST(KXBaseInjectorService, MakesWhatWasBoundLast)
{
    using Injector = KXBaseInjectorService;
    EXPECT_EQ(Injector::makeInstanceByProtocol<QString>("Text"), nullptr);
    for (const char* greeting : {"Good morning", "Good evening"}) {
        Injector::bindProtocol<QString>("Text", [greeting](const QVariantMap& info) {
            return std::make_shared<QString>(greeting + info["to"].toString());
        });
    }
    EXPECT_TRUE(Injector::resolveImplementationClassForProtocol("Text"));
    EXPECT_EQ(
        *Injector::makeInstanceByProtocol<QString>("Text", {{"to", ", Ada"}}), "Good evening, Ada");
    EXPECT_EQ(Injector::makeInstanceByProtocol<int>("Text"), nullptr) << "bound as another type";
}
