#pragma once

#include "pictures/ColorProfile.h"
#include "pictures/lcms.h"

// The colors of a device that was measured: tables in several dimensions, left to LittleCMS.
class MeasuredProfile : public ColorProfile {
public:
    // Null when it can't be converted both ways.
    static Ref fromProfile(cmsHPROFILE, const QByteArray& icc);

    QString name() const override { return m_name; }
    QByteArray icc() const override { return m_icc; }
    void toWorking(Tile& tile) const override { convert(tile, m_toWorking); }
    void fromWorking(Tile& tile) const override { convert(tile, m_fromWorking); }

private:
    static void convert(Tile&, const TransformHandle&);

    QString m_name;
    QByteArray m_icc;
    TransformHandle m_toWorking, m_fromWorking;
};
