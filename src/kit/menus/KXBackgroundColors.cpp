#include "menus/KXBackgroundColors.h"

#include "defaults/KXUserDefaults.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXBundle.h"
#include "theme/theme.h"

static const QString kKXSavedBackgroundColorIndexKey = "kKXSavedBackgroundColorIndexKey";

static QColor colorFromComponents(const QString& text)
{
    const QStringList parts = text.split(',');
    if (parts.size() != 3)
        return {};
    const auto component = [&](int i) { return std::clamp(parts[i].toFloat() / 255, 0.0f, 1.0f); };
    return QColor::fromRgbF(component(0), component(1), component(2));
}

KXColorSelectionMenuItem::KXColorSelectionMenuItem(const QVariantMap& entry)
    : name(entry["name"].toString())
    , color(colorFromComponents(entry["color"].toString()))
{
}

static QList<KXColorSelectionMenuItem> storedItems()
{
    const auto list = KXPropertyList::read(appBundle().pathForResource("BGMenuColors", "plist"));
    QList<KXColorSelectionMenuItem> items;
    for (const QVariant& entry : list ? list->toList() : QVariantList())
        items << KXColorSelectionMenuItem(entry.toMap());
    return items;
}

const QList<KXColorSelectionMenuItem>& KXBackgroundColors::colorItems()
{
    static const auto items = storedItems();
    return items;
}

KXColorSelectionMenuItem KXBackgroundColors::itemAtIndex(int index)
{
    return colorItems().value(index, colorItems().value(0));
}

int KXBackgroundColors::savedSelectedColorIndex()
{
    const int index
        = KXUserDefaults::standardUserDefaults().integerForKey(kKXSavedBackgroundColorIndexKey);
    return index >= 0 && index < colorItems().size() ? index : 0;
}

QColor KXBackgroundColors::savedSelectedColor()
{
    const QColor color = itemAtIndex(savedSelectedColorIndex()).color;
    return color.isValid() ? color : theme().window;
}

void KXBackgroundColors::saveSelectedColorIndex(int index)
{
    KXUserDefaults& defaults = KXUserDefaults::standardUserDefaults();
    defaults.setObject(index, kKXSavedBackgroundColorIndexKey);
    defaults.synchronize();
}
