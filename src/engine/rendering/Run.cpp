#include "rendering/Run.h"

#include "effects/CameraProfile.h"
#include "effects/SceneRendering.h"
#include "layers/MaskValues.h"
#include "light/blending.h"
#include "pictures/parts.h"
#include "rendering/keys.h"

#include <tbb/parallel_for.h>

static constexpr int leastReachOfView = 3, leastReachOfExport = 24; // that is worth a stage
static constexpr double largestKeptView = 10e6; // pixels; beyond it a render is an export

Run::Run(const Program& program, RenderCache& cache, std::stop_token stop)
    : m_program(program)
    , m_steps(program.steps)
    , m_cache(cache)
    , m_stop(stop)
    , m_mapGrid(Grid::fitting(*program.picture, program.mapSide))
    , m_work(program.steps.size())
{
}

// ---- preparing

bool Run::prepare()
{
    for (size_t step = 0; step < m_steps.size() && !m_stop.stop_requested(); ++step)
        m_work[step] = preparedStep(step);
    return !m_stop.stop_requested();
}

static quint64 keyOfWork(quint64 step) { return joinedKeys(step, qHash(QLatin1String("work"), 7)); }

Run::Work Run::preparedStep(size_t step)
{
    const Step& s = m_steps[step];
    const bool needsWork = s.kind == Step::Scene || s.kind == Step::Rendering
        || (s.kind == Step::Display && s.effect->kind->prepare);
    if (!needsWork)
        return nullptr;
    const quint64 key = keyOfWork(s.readsMap() ? s.topKey : s.ownKey);
    Work work = m_cache.find<TileWork>(key);
    if (!work && (work = makeWork(step)))
        m_cache.keep(key, work, 4 << 20); // some planes of the size of the map
    return work;
}

Run::Work Run::makeWork(size_t step)
{
    const Step& s = m_steps[step];
    EffectInput input{.picture = *s.picture,
        .map = {},
        .mapPlace = m_mapGrid.place,
        .fullSizeSamples = [this, step] { return samplesBefore(step); },
        .orientation = s.orientation};
    if (s.readsMap()) {
        const auto map = mapBefore(step);
        if (!map)
            return nullptr;
        input.map = map->stack.back();
    }
    switch (s.kind) {
    case Step::Rendering:
        return std::make_shared<TileWork>(s.picture->isToneMapped
                ? toneMapping(input, s.picture->hasAnyExposure())
                : plainRendering(*s.picture, cameraProfileToneCurve(s.cameraProfile)));
    case Step::Scene:
        return std::make_shared<TileWork>(s.effect->kind->prepareForScene(s.effect->values, input));
    default:
        return std::make_shared<TileWork>(s.effect->kind->prepare(s.effect->values, input));
    }
}

std::shared_ptr<const Run::View> Run::mapBefore(size_t step)
{
    // A view of the same pixels may be known, of which only a part was shown.
    const auto knownBefore = [this](size_t i) {
        const auto map = m_cache.find<View>(joinedKeys(m_steps[i - 1].key, m_mapGrid.key));
        return map && map->rect == m_mapGrid.rect() ? map : nullptr;
    };
    std::shared_ptr<const View> start;
    size_t from = step;
    while (from > 0 && !(start = knownBefore(from)))
        --from;
    if (from == step)
        return start;
    if (from == 0 && step > 1) { // every slider needs it
        start = mapBefore(1);
        from = start ? 1 : 0;
    }
    if (!keepPictures(m_mapGrid, from, step, m_mapGrid.rect()))
        return nullptr;
    const auto map = view(m_mapGrid, from, start.get(), step, m_mapGrid.rect());
    if (map)
        keep(m_steps[step - 1].key, m_mapGrid, map);
    return map;
}

std::vector<Tile> Run::samplesBefore(size_t step) const
{
    constexpr int columns = 4, rows = 4, side = 128;
    const Grid full(*m_program.picture, {1, 1});
    const QSize size = full.place.pictureSize;
    std::vector<Tile> samples(columns * rows);
    tbb::parallel_for(0, columns * rows, [&](int i) {
        const int x = size.width() * (2 * (i % columns) + 1) / (2 * columns) - side / 2;
        const int y = size.height() * (2 * (i / columns) + 1) / (2 * rows) - side / 2;
        samples[i]
            = tile(full, 0, nullptr, step, QRect(x, y, side, side).intersected(full.rect())).back();
    });
    return samples;
}

// ---- keeping

void Run::keep(quint64 key, const Grid& grid, const std::shared_ptr<const View>& view)
{
    const QRect rect = view->rect;
    m_cache.keep(joinedKeys(key, grid.key), view,
        view->stack.size() * rect.width() * rect.height() * 3 * sizeof(float));
}

static quint64 keyOfPicture(quint64 lastStep)
{
    return joinedKeys(lastStep, qHash(QLatin1String("picture"), 7));
}

// A picture above other layers doesn't look at them: with its own filters it stays as it is while
// they change.
bool Run::keepPictures(const Grid& grid, size_t from, size_t to, QRect wanted)
{
    for (size_t step = from; step < to; ++step) {
        const size_t end = m_steps[step].pictureEnd;
        if (end == 0 || end > to)
            continue;
        const QRect rect = grid.grown(wanted, reach(grid, end, to));
        if (keptPicture(grid, step, rect))
            continue;
        const auto picture = viewInStages(grid, step, end, rect);
        if (!picture)
            return false;
        keep(keyOfPicture(m_steps[end - 1].topKey), grid, picture);
    }
    return true;
}

std::shared_ptr<const Run::View> Run::keptPicture(const Grid& grid, size_t step, QRect rect) const
{
    const size_t end = m_steps[step].pictureEnd;
    if (end == 0)
        return nullptr;
    const quint64 key = joinedKeys(keyOfPicture(m_steps[end - 1].topKey), grid.key);
    const auto picture = m_cache.find<View>(key);
    return picture && picture->rect.contains(rect) ? picture : nullptr;
}

// ---- running

std::vector<int> Run::reaches(const Grid& grid, size_t from, size_t to) const
{
    std::vector<int> sums(to - from + 1);
    for (size_t step = to; step > from; --step)
        sums[step - 1 - from] = sums[step - from] + m_steps[step - 1].reach(grid.place);
    return sums;
}

int Run::reach(const Grid& grid, size_t from, size_t to) const
{
    return reaches(grid, from, to).front();
}

// The step from which on a grid differs from its last render: its input is worth keeping, since a
// photographer moves one slider many times.
size_t Run::changedStep(const Grid& grid) const
{
    struct StepKeys {
        quint64 all = 0, top = 0;
        bool operator==(const StepKeys&) const = default;
    };
    using Keys = std::vector<StepKeys>;
    Keys keys;
    for (const Step& step : m_steps)
        keys.push_back({step.key, step.topKey});
    // Rough renders and sharp ones take turns and leave each other's maps alone.
    const quint64 name
        = joinedKeys(joinedKeys(grid.key, m_mapGrid.key), qHash(QLatin1String("last"), 7));
    const auto last = m_cache.find<Keys>(name);
    m_cache.keep(name, std::make_shared<const Keys>(keys), 0);
    if (!last)
        return 1; // keep the photograph itself
    const auto end = keys.begin() + std::min(keys.size(), last->size());
    const size_t changed = std::mismatch(keys.begin(), end, last->begin()).first - keys.begin();
    // What came of the former value goes: a slider seldom comes back to it, and fresh memory for
    // each value would be slow. Only a part of the last steps tells nothing about the rest.
    for (size_t step = changed; changed < keys.size() && step < last->size(); ++step) {
        const auto [all, top] = (*last)[step];
        if (step >= keys.size() || keys[step].top != top)
            m_cache.forget(keyOfWork(top));
        m_cache.forget(joinedKeys(all, m_mapGrid.key));
    }
    return changed;
}

bool Run::begin(const Grid& grid, QRect wanted)
{
    const auto keyBefore = [&](size_t i) { return joinedKeys(m_steps[i - 1].key, grid.key); };
    for (m_first = m_steps.size(); m_first > 0; --m_first) {
        m_start = m_cache.find<View>(keyBefore(m_first));
        if (m_start
            && m_start->rect.contains(grid.grown(wanted, reach(grid, m_first, m_steps.size()))))
            break;
        m_start = nullptr;
    }
    const bool isExport = double(wanted.width()) * wanted.height() > largestKeptView;
    return (isExport
               || (keepInputOfChange(grid, wanted)
                   && keepPictures(grid, m_first, m_steps.size(), wanted)))
        && runUpToLastReach(grid, wanted, isExport ? leastReachOfExport : leastReachOfView);
}

bool Run::keepInputOfChange(const Grid& grid, QRect wanted)
{
    const size_t changed = changedStep(grid);
    if (changed <= m_first || changed == m_steps.size())
        return !m_stop.stop_requested();
    if (!advance(grid, wanted, changed))
        return false;
    keep(m_steps[changed - 1].key, grid, m_start);
    return true;
}

static bool isWork(const Step& step) // more than a copy
{
    const bool isTurned = step.warp || step.toPicture.type() > QTransform::TxScale;
    return step.kind == Step::Photograph ? isTurned : step.kind > Step::Copy;
}

// Steps that look around would make those before them work on every tile's surroundings too, again
// and again. So the whole picture is done up to each of them, where it looks far enough.
size_t Run::endOfStage(const Grid& grid, size_t from, size_t to, QRect wanted, int leastReach) const
{
    bool hasWork = false;
    for (size_t step = from; step < to; ++step) {
        if (keptPicture(grid, step, wanted))
            step = m_steps[step].pictureEnd; // its own filters don't run again
        if (hasWork && m_steps[step].reach(grid.place) >= leastReach)
            return step;
        hasWork |= isWork(m_steps[step]);
    }
    return to;
}

bool Run::runUpToLastReach(const Grid& grid, QRect wanted, int leastReach)
{
    size_t step;
    while ((step = endOfStage(grid, m_first, m_steps.size(), wanted, leastReach)) < m_steps.size())
        if (!advance(grid, wanted, step))
            return false;
    return !m_stop.stop_requested();
}

std::shared_ptr<const Run::View> Run::viewInStages(
    const Grid& grid, size_t from, size_t to, QRect rect) const
{
    std::shared_ptr<const View> done;
    for (size_t step = from; step < to;) {
        const size_t end = endOfStage(grid, step, to, rect, leastReachOfView);
        done = view(grid, step, done.get(), end, grid.grown(rect, reach(grid, end, to)));
        if (!done)
            return nullptr;
        step = end;
    }
    return done;
}

bool Run::advance(const Grid& grid, QRect wanted, size_t step)
{
    m_start = view(
        grid, m_first, m_start.get(), step, grid.grown(wanted, reach(grid, step, m_steps.size())));
    m_first = step;
    return m_start != nullptr;
}

int Run::remainingReach(const Grid& grid) const { return reach(grid, m_first, m_steps.size()); }

Tile Run::finishedTile(const Grid& grid, QRect rect) const
{
    const Tile result = tile(grid, m_first, m_start.get(), m_steps.size(), rect).back();
    return m_first == m_steps.size() ? result.clone() : result; // what is kept stays as it is
}

Run::Heights Run::heightsAfter(const View* start, size_t from, size_t to) const
{
    const size_t height = start ? start->stack.size() : 0;
    Heights heights{.stack = height, .untouched = height};
    for (size_t step = from; step < to; ++step) {
        const Step::Kind kind = m_steps[step].kind;
        if (kind <= Step::Copy) {
            ++heights.stack;
            continue;
        }
        if (kind == Step::Mix)
            --heights.stack;
        heights.untouched = std::min(heights.untouched, heights.stack - 1);
    }
    return heights;
}

std::shared_ptr<const Run::View> Run::view(
    const Grid& grid, size_t from, const View* start, size_t to, QRect rect) const
{
    const Heights heights = heightsAfter(start, from, to);
    auto view = std::make_shared<View>();
    view->rect = rect;
    for (size_t i = 0; i < heights.stack; ++i)
        view->stack.push_back(i < heights.untouched ? start->stack[i].inside(rect) : Tile(rect));
    const bool isDone = forEachPart(rect, reach(grid, from, to), m_stop, [&](QRect part) {
        const std::vector<Tile> stack = tile(grid, from, start, to, part);
        for (size_t i = heights.untouched; i < heights.stack; ++i) {
            Tile target = view->stack[i].inside(part);
            const Tile result = stack[i].inside(part);
            for (int channel = 0; channel < 3; ++channel)
                result.planes[channel].copyTo(target.planes[channel]);
        }
    });
    return isDone ? view : nullptr;
}

std::vector<Tile> Run::tile(
    const Grid& grid, size_t from, const View* start, size_t to, QRect rect) const
{
    const auto rectBefore = [&, sums = reaches(grid, from, to)](
                                size_t step) { return grid.grown(rect, sums[step - from]); };
    const size_t untouched = heightsAfter(start, from, to).untouched;
    std::vector<Tile> stack;
    for (size_t i = 0; start && i < start->stack.size(); ++i) {
        const Tile part = start->stack[i].inside(rectBefore(from));
        stack.push_back(i < untouched ? part : part.clone());
    }
    TileColors colors = TileColors::Encoded; // what the top of the stack holds
    const auto bringTo = [&](TileColors wanted) {
        if (!stack.empty())
            convert(stack.back(), std::exchange(colors, wanted), wanted);
    };
    for (size_t step = from; step < to; ++step) {
        bringTo(m_steps[step].colors());
        const size_t end = m_steps[step].pictureEnd;
        const auto picture
            = end > 0 && end <= to ? keptPicture(grid, step, rectBefore(end)) : nullptr;
        if (picture) { // in place of all steps up to its end
            stack.push_back(picture->stack.back().inside(rectBefore(end)).clone());
            step = end - 1;
            continue;
        }
        if (m_steps[step].kind <= Step::Nothing)
            stack.emplace_back(rectBefore(step));
        apply(grid, step, stack, rectBefore(step + 1));
    }
    bringTo(TileColors::Encoded);
    return stack;
}

void Run::apply(const Grid& grid, size_t step, std::vector<Tile>& stack, QRect next) const
{
    const Step& s = m_steps[step];
    Tile& top = stack.back();
    switch (s.kind) {
    case Step::Photograph:
        return s.source->sample(top, grid.toCanvas * s.toPicture, s.warp.get());
    case Step::Nothing:
        for (cv::Mat& plane : top.planes)
            plane = 0;
        return;
    case Step::Copy:
        return stack.push_back(top.clone());
    case Step::Scene:
    case Step::Rendering:
    case Step::Display:
        if (m_work[step])
            (*m_work[step])(s.placeIn(grid.place), top);
        else
            s.effect->kind->apply(s.effect->values, s.placeIn(grid.place), top);
        top = top.inside(next);
        return;
    case Step::Cut: {
        const cv::Mat covered = s.source->coverage(top, grid.toCanvas * s.toPicture, s.warp.get());
        for (cv::Mat& plane : top.planes)
            cv::multiply(plane, covered, plane);
        return;
    }
    case Step::Mix:
        break;
    }

    const Tile above = stack.back();
    stack.pop_back();
    Tile below = stack.back().inside(above.rect());
    cv::Mat coverage;
    if (s.mask)
        coverage = maskValues(*s.mask, above.rect(), grid.toCanvas);
    if (s.source) {
        const cv::Mat picture
            = s.source->coverage(above, grid.toCanvas * s.toPicture, s.warp.get());
        coverage = coverage.empty() ? picture : cv::Mat(coverage.mul(picture));
    }
    blendOver(
        below.planes, above.planes, coverage.empty() ? nullptr : &coverage, s.amount, s.blendMode);
    stack.back() = below;
}
