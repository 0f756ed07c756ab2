#pragma once

#include "light/Tile.h"

#include <QByteArray>
#include <QString>

#include <memory>

// What the numbers of a picture mean as colors. Immutable, shared, for any thread.
class ColorProfile {
public:
    using Ref = std::shared_ptr<const ColorProfile>;

    virtual ~ColorProfile() = default;

    static Ref working(); // the display values of the filters: Rec.2020 with the curve of sRGB
    static Ref sRGB();
    static Ref withCode(
        int colorSpace); // 0 working, 1 sRGB, 2 Adobe RGB, 3 ProPhoto RGB, 4 Display P3
    // Null when damaged, neither RGB nor grey, or made for one direction only.
    static Ref fromICC(const QByteArray& icc);
    // The same, but never a better known one in its place: for files that keep their own.
    static Ref exactlyFromICC(const QByteArray& icc);

    virtual QString name() const = 0;
    virtual QByteArray icc() const = 0;

    // Between values of this profile, 0 to 1, and display values in working colors.
    virtual void toWorking(Tile&) const = 0;
    virtual void fromWorking(Tile&) const = 0;
};
