#include "merging/fitMovement.h"

// What a movement does at a place, for each of its numbers: shift right and down, turn, scale; two
// ways to skew, two to change the perspective. Places are counted from the center of the picture
// and reach to 1.
using Numbers = cv::Vec<double, 8>;
using Effects = cv::Matx<double, 2, 8>;

static Effects effectsAt(cv::Vec2d place)
{
    const double u = place[0], v = place[1];
    return {1, 0, -v, u, u, v, u * u, u * v, //
        0, 1, u, v, -v, u, u * v, v * v};
}

struct Fit {
    Numbers numbers = Numbers::all(0);
    double error = 0; // squares, where those of contradicting shifts count little
    double usual = 0; // square from which on a shift contradicts
};

class MovementFit {
public:
    MovementFit(const std::vector<Shift>& shifts, cv::Vec2d center, double reach)
        : m_shifts(shifts)
    {
        for (const Shift& shift : shifts)
            m_effects.push_back(effectsAt((shift.place - center) / reach));
    }

    // Squares of what stays unexplained, in standard deviations.
    std::vector<double> rests(const Numbers& numbers) const
    {
        std::vector<double> rests;
        for (size_t i = 0; i < m_shifts.size(); ++i) {
            const cv::Vec2d rest = m_shifts[i].way - m_effects[i] * numbers;
            rests.push_back(rest.dot(m_shifts[i].certainty * rest));
        }
        return rests;
    }

    // The first numbers only; the others stay 0.
    Numbers solved(int count, const std::vector<double>& weights) const
    {
        cv::Matx<double, 8, 8> sums = cv::Matx<double, 8, 8>::eye() * 1e-9;
        Numbers sides = Numbers::all(0);
        for (size_t i = 0; i < m_shifts.size(); ++i) {
            const auto effects = m_effects[i].t() * (weights[i] * m_shifts[i].certainty);
            sums += effects * m_effects[i];
            sides += Numbers(effects * m_shifts[i].way);
        }
        for (int i = count; i < 8; ++i) {
            for (int j = 0; j < 8; ++j)
                sums(i, j) = sums(j, i) = i == j;
            sides[i] = 0;
        }
        return sums.solve(sides, cv::DECOMP_CHOLESKY);
    }

private:
    const std::vector<Shift>& m_shifts;
    std::vector<Effects> m_effects;
};

static double median(std::vector<double> values)
{
    const auto middle = values.begin() + values.size() / 2;
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

// Shifts that contradict most of the others lose their weight. The usual rest is found if it is 0.
static Fit robustFit(const MovementFit& fit, int count, size_t shifts, double usual)
{
    Fit found;
    std::vector<double> weights(shifts, 1);
    for (int i = 0; i < 15; ++i) {
        found.numbers = fit.solved(count, weights);
        const std::vector<double> rests = fit.rests(found.numbers);
        found.usual = usual > 0 ? usual : 4 * median(rests) + 1e-9;
        found.error = 0;
        for (size_t j = 0; j < rests.size(); ++j) {
            const double trust = found.usual / (found.usual + rests[j]);
            weights[j] = trust * trust;
            found.error += trust * rests[j];
        }
    }
    return found;
}

QTransform fitMovement(const std::vector<Shift>& shifts, cv::Size2d picture)
{
    constexpr int enough = 4;
    if (shifts.size() < enough)
        return {};
    const cv::Vec2d center(picture.width / 2, picture.height / 2);
    const double reach = std::max(center[0], center[1]);
    const MovementFit fit(shifts, center, reach);
    const Fit plain = robustFit(fit, 4, shifts.size(), 0);
    const Fit rich = robustFit(fit, 8, shifts.size(), plain.usual);
    const bool isClearlyBetter = rich.error < plain.error * (1 - 16. / shifts.size());
    const Numbers n = (isClearlyBetter ? rich : plain).numbers / reach;

    const QTransform fromCenter(reach, 0, 0, reach, center[0], center[1]);
    const QTransform movement(1 + n[3] + n[4], n[2] + n[5], -n[6], //
        -n[2] + n[5], 1 + n[3] - n[4], -n[7], //
        n[0], n[1], 1);
    return fromCenter.inverted() * movement * fromCenter;
}
