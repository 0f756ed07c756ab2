#include "tools/crop/cropRatios.h"

#include "crop/HWNCropDescription.h"
#include "files/KXFileManager.h"
#include "menus/KXAppStyleMenuItem.h"
#include "propertylists/KXPropertyList.h"
#include "propertylists/geometry.h"
#include "resources/KXSLocalization.h"
#include "tools/crop/KXCropRatioFormatter.h"

static constexpr struct {
    QSizeF ratio; // none: a line
    const char* menuTitle = nullptr;
    const char* buttonTitle = menuTitle;
} ratios[] = {
    {KXAspectRatioFreeform, "Free"},
    {},
    {KXAspectRatioOriginal, "Original"},
    {KXAspectRatioTransposed, "Transposed"},
    {},
    {KXAspectRatio16x10, "16 : 10", "16:10"},
    {KXAspectRatio16x9, "16 : 9", "16:9"},
    {KXAspectRatio11x8, "11 : 8.5", "11:8.5"},
    {KXAspectRatio7x5, "7 : 5", "7:5"},
    {KXAspectRatio5x4, "5 : 4", "5:4"},
    {KXAspectRatio4x3, "4 : 3", "4:3"},
    {KXAspectRatio3x2, "3 : 2", "3:2"},
    {},
    {KXAspectRatio1x1, "1 : 1 (Square)", "1:1 (Square)"},
    {},
    {KXAspectRatio2x3, "2 : 3", "2:3"},
    {KXAspectRatio3x4, "3 : 4", "3:4"},
    {KXAspectRatio4x5, "4 : 5", "4:5"},
    {KXAspectRatio5x7, "5 : 7", "5:7"},
    {KXAspectRatio8x11, "8.5 : 11", "8.5:11"},
    {KXAspectRatio9x16, "9 : 16", "9:16"},
    {KXAspectRatio10x16, "10 : 16", "10:16"},
    {},
    {KXAspectRatioFacebookCover, "Facebook Cover", "Cover"},
    {KXAspectRatioFacebookFeed, "Facebook Feed", "Feed"},
    {},
};

static bool isSame(QSizeF a, QSizeF b) { return HWNCropDescription::cropRatio(a, b, true); }

bool isFacebookAspectRatio(QSizeF ratio)
{
    return isSame(ratio, KXAspectRatioFacebookCover) || isSame(ratio, KXAspectRatioFacebookFeed);
}

static QString titleOfCustomRatio(QSizeF ratio)
{
    return QString("%1:%2").arg(KXCropRatioFormatter::textForValue(ratio.width()),
        KXCropRatioFormatter::textForValue(ratio.height()));
}

static QString titleOfKnownRatio(QSizeF ratio)
{
    for (const auto& known : ratios) {
        if (known.menuTitle && isSame(ratio, known.ratio))
            return localized(known.buttonTitle);
    }
    for (const QSizeF& custom : customRatios()) {
        if (isSame(ratio, custom))
            return titleOfCustomRatio(custom);
    }
    return {};
}

QString ratioButtonTitleForAspectRatio(QSizeF ratio)
{
    const QString title = titleOfKnownRatio(ratio);
    return title.isEmpty() ? localized("Custom") : title;
}

// ---- typed ones

static constexpr int mostCustomRatios = 5;

static QString customRatiosPlistPath()
{
    return KXFileManager::containerDirectory() + "/customCropRatios.plist";
}

QList<QSizeF> customRatios()
{
    const auto stored = KXPropertyList::read(customRatiosPlistPath());
    QList<QSizeF> found;
    for (const QVariant& entry : stored ? stored->toList() : QVariantList()) {
        const QSizeF ratio = sizeFromString(entry.toString());
        if (!ratio.isEmpty() && found.size() < mostCustomRatios)
            found.append(ratio);
    }
    return found;
}

Result<> addCustomRatio(QSizeF ratio)
{
    if (!titleOfKnownRatio(ratio).isEmpty())
        return {};
    QVariantList stored{stringFromSize(ratio)};
    for (const QSizeF& custom : customRatios().mid(0, mostCustomRatios - 1))
        stored.append(stringFromSize(custom));
    return KXPropertyList::write(stored, customRatiosPlistPath());
}

// ---- the menu

std::shared_ptr<KXMenu> cropRatioMenu(QSizeF chosen,
    const std::function<void(QSizeF ratio)>& choose, std::function<void()> enterCustom)
{
    auto menu = KXMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 2;
    const auto add = [&](const QString& title, QSizeF ratio) {
        auto* item
            = KXAppStyleMenuItem::itemWithTitle(title, [=](KXSuperMenuItem*) { choose(ratio); });
        item->setCheckable(true);
        item->setChecked(isSame(ratio, chosen));
        menu->addItem(item);
    };
    for (const auto& [ratio, title, buttonTitle] : ratios) {
        if (title)
            add(localized(title), ratio);
        else
            menu->addItem(KXSuperMenuItem::separatorItem());
    }
    menu->addItem(KXAppStyleMenuItem::itemWithTitle(localized("Enter Custom..."),
        [enterCustom = std::move(enterCustom)](KXSuperMenuItem*) { enterCustom(); }));

    const QList<QSizeF> typed = customRatios();
    if (!typed.isEmpty())
        menu->addItem(KXSuperMenuItem::separatorItem());
    for (const QSizeF& ratio : typed)
        add(titleOfCustomRatio(ratio), ratio);
    return menu;
}
