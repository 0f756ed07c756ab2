#include "document/KXInjectorService.h"

#include "document/KXDocument.h"

#include <gtest/gtest.h>

namespace {

struct Panel {
    virtual ~Panel() = default;
};

// Stand in for the real ones, which show a document.
struct KXNavigationToolViewController : Panel, KXContentProtocol {
    std::shared_ptr<KXDocument> shown;
    void setMainModel(std::shared_ptr<KXDocument> model) override { shown = model; }
};
struct KXLyrNavigationToolViewController : KXNavigationToolViewController { };

const bool registered = registerClass<KXNavigationToolViewController, Panel>()
    && registerClass<KXLyrNavigationToolViewController, Panel>();

} // namespace

TEST(KXInjectorService, HandsTheDocumentToWhatShowsIt)
{
    ASSERT_TRUE(registered);
    const auto document = std::make_shared<KXDocument>();
    const auto panel
        = KXInjectorService::makeInstanceByProtocol<Panel>("KXNavigationToolProtocol", document);
    const auto controller = std::dynamic_pointer_cast<KXNavigationToolViewController>(panel);
    ASSERT_NE(controller, nullptr);
    EXPECT_EQ(controller->shown, document);
    EXPECT_EQ(std::dynamic_pointer_cast<KXLyrNavigationToolViewController>(panel), nullptr)
        << "this one has no version of the product's own";
}

TEST(KXInjectorService, AsksTheFloorsBelowForTheRest)
{
    EXPECT_EQ(KXInjectorService::makeInstanceByProtocol<Panel>("KXUnknownProtocol"), nullptr);
    KXBaseInjectorService::bindProtocol<Panel>(
        "KXUnknownProtocol", [](const QVariantMap&) { return std::make_shared<Panel>(); });
    EXPECT_NE(KXInjectorService::makeInstanceByProtocol<Panel>("KXUnknownProtocol"), nullptr);
}

TEST(KXInjectorService, KnowsWhetherThereIsAnythingToMake)
{
    KXBaseInjectorService::bindProtocol<Panel>(
        "KXBoundBelowProtocol", [](const QVariantMap&) { return std::make_shared<Panel>(); });
    const struct {
        const char* protocol;
        bool expected;
    } cases[] = {{"KXNavigationToolProtocol", true}, {"KXBoundBelowProtocol", true},
        {"KXNobodysProtocol", false}};
    for (const auto& [protocol, expected] : cases)
        EXPECT_EQ(KXInjectorService::resolveImplementationClassForProtocol(protocol), expected)
            << protocol;
}
