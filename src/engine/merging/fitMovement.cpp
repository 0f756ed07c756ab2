#include "merging/fitMovement.h"

// What a movement does to a place, for each of its numbers: shift right and down, turn, scale; two
// ways to skew, two to change the perspective. Places are counted from the center of the picture
// and reach to 1.
using Numbers = cv::Vec<double, 8>;
using Effects = cv::Matx<double, 2, 8>;

static Effects effectsOn(cv::Vec2d from, cv::Vec2d to)
{
    const double x = from[0], y = from[1];
    return {1, 0, -y, x, x, y, to[0] * x, to[0] * y, //
        0, 1, x, y, -y, x, to[1] * x, to[1] * y};
}

class MovementFit {
public:
    MovementFit(const std::vector<Match>& matches, cv::Vec2d center, double reach)
        : m_matches(matches)
    {
        for (const Match& match : matches)
            m_effects.push_back(
                effectsOn((match.from - center) / reach, (match.to - center) / reach));
    }

    // Squares of what stays unexplained, in standard deviations.
    std::vector<double> rests(const Numbers& numbers) const
    {
        std::vector<double> rests;
        for (size_t i = 0; i < m_matches.size(); ++i) {
            const cv::Vec2d rest = m_matches[i].to - m_matches[i].from - m_effects[i] * numbers;
            rests.push_back(rest.dot(m_matches[i].certainty * rest));
        }
        return rests;
    }

    // The first numbers only; the others stay 0.
    Numbers solved(int count, const std::vector<double>& weights) const
    {
        cv::Matx<double, 8, 8> sums = cv::Matx<double, 8, 8>::eye() * 1e-9;
        Numbers sides = Numbers::all(0);
        for (size_t i = 0; i < m_matches.size(); ++i) {
            const auto effects = m_effects[i].t() * (weights[i] * m_matches[i].certainty);
            sums += effects * m_effects[i];
            sides += Numbers(effects * (m_matches[i].to - m_matches[i].from));
        }
        for (int i = count; i < 8; ++i) {
            for (int j = 0; j < 8; ++j)
                sums(i, j) = sums(j, i) = i == j;
            sides[i] = 0;
        }
        return sums.solve(sides, cv::DECOMP_CHOLESKY);
    }

private:
    const std::vector<Match>& m_matches;
    std::vector<Effects> m_effects;
};

static double median(std::vector<double> values)
{
    const auto middle = values.begin() + values.size() / 2;
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

struct Fit {
    Numbers numbers = Numbers::all(0);
    double usualRest = 0; // square in standard deviations, about 1 where the fit is good
};

// Matches that contradict most of the others lose their weight.
static Fit robustFit(const MovementFit& fit, int count, size_t matches)
{
    Fit found;
    std::vector<double> weights(matches, 1);
    for (int i = 0; i < 15; ++i) {
        found.numbers = fit.solved(count, weights);
        const std::vector<double> rests = fit.rests(found.numbers);
        found.usualRest = median(rests);
        const double allowed = 4 * std::max(found.usualRest, 1.0);
        for (size_t j = 0; j < rests.size(); ++j) {
            const double trust = allowed / (allowed + rests[j]);
            weights[j] = trust * trust;
        }
    }
    return found;
}

std::optional<QTransform> fitMovement(const std::vector<Match>& matches, cv::Size2d picture)
{
    constexpr size_t enough = 8, enoughForPerspective = 24;
    if (matches.size() < enough)
        return {};
    const cv::Vec2d center(picture.width / 2, picture.height / 2);
    const double reach = std::max(center[0], center[1]);
    const MovementFit fit(matches, center, reach);
    const Fit still = robustFit(fit, 0, matches.size());
    Fit found = robustFit(fit, 4, matches.size());
    if (still.usualRest < found.usualRest + 0.3)
        return QTransform();
    if (found.usualRest > 4 && matches.size() >= enoughForPerspective) {
        const Fit withPerspective = robustFit(fit, 8, matches.size());
        if (withPerspective.usualRest < found.usualRest / 2)
            found = withPerspective;
    }
    const Numbers n = found.numbers / reach;

    const QTransform fromCenter(reach, 0, 0, reach, center[0], center[1]);
    const QTransform movement(1 + n[3] + n[4], n[2] + n[5], -n[6], //
        -n[2] + n[5], 1 + n[3] - n[4], -n[7], //
        n[0], n[1], 1);
    return fromCenter.inverted() * movement * fromCenter;
}
