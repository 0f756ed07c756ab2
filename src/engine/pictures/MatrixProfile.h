#pragma once

#include "pictures/ColorProfile.h"
#include "pictures/ValueCurve.h"
#include "pictures/lcms.h"

#include <variant>

// Colors of three primaries, with a curve for each.
class MatrixProfile : public ColorProfile {
public:
    // Null when it has no primaries or they can't be told apart. The data is what icc() gives.
    static std::shared_ptr<const MatrixProfile> fromProfile(cmsHPROFILE, const QByteArray& icc);

    QString name() const override { return m_name; }
    QByteArray icc() const override { return m_icc; }
    void toWorking(Tile&) const override;
    void fromWorking(Tile&) const override;

    std::optional<Matrix> workingFromLight() const; // nothing unless its values are linear light
    bool isLike(const MatrixProfile& other) const; // no picture shows a difference

private:
    QString m_name;
    QByteArray m_icc;
    std::variant<PowerCurve, std::array<TableCurve, 3>> m_curves;
    Matrix m_toWorking, m_fromWorking; // light
};
