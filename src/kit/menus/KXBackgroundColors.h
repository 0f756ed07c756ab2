#pragma once

#include <QColor>
#include <QVariantMap>

struct KXColorSelectionMenuItem {
    QString name;
    QColor color; // invalid where the list has none that can be read

    KXColorSelectionMenuItem() = default;
    explicit KXColorSelectionMenuItem(
        const QVariantMap& entry); // "color" is "red,green,blue", 0...255
};

// The colors that may surround the picture, and the user's choice.
class KXBackgroundColors {
public:
    static const QList<KXColorSelectionMenuItem>& colorItems();
    static KXColorSelectionMenuItem itemAtIndex(int index); // the first one for an index outside
    static int savedSelectedColorIndex(); // of a color that exists, else 0
    static QColor savedSelectedColor();
    static void saveSelectedColorIndex(int index);
};
