#pragma once

#include "rendering/Grid.h"
#include "rendering/Program.h"
#include "rendering/RenderCache.h"

#include <stop_token>

// Runs the steps of a program on parts of the picture.
class Run {
public:
    // What the steps up to some point leave for a rectangle: the stack of tiles, bottom first.
    struct View {
        QRect rect;
        std::vector<Tile> stack;
    };

    Run(const Program& program, RenderCache& cache, std::stop_token stop);

    // Looks at the whole picture for the steps that ask for it. False when it was cancelled.
    bool prepare();

    // After this the steps of a grid start from what is known already, and what stays the same
    // while one filter is being changed is kept for the next time.
    bool begin(const Grid& grid, QRect wanted);

    Tile finishedTile(const Grid& grid, QRect rect) const; // after begin()
    int remainingReach(const Grid& grid) const; // of the steps that are still to run

private:
    using Work = std::shared_ptr<const TileWork>;

    Work preparedStep(size_t step);
    Work makeWork(size_t step);
    std::shared_ptr<const View> mapBefore(size_t step); // the whole picture, small
    std::vector<Tile> samplesBefore(size_t step) const; // some places of it at full size

    void keep(quint64 key, const Grid& grid, const std::shared_ptr<const View>& view);

    // Pictures of layers above the first, each with its own filters. The step is a Photograph; null
    // when that picture isn't kept for all of the rectangle.
    bool keepPictures(const Grid& grid, size_t from, size_t to, QRect wanted);
    std::shared_ptr<const View> keptPicture(const Grid& grid, size_t step, QRect rect) const;

    // How far the steps look around, in pixels of the grid: those from each one on, or all.
    std::vector<int> reaches(const Grid& grid, size_t from, size_t to) const;
    int reach(const Grid& grid, size_t from, size_t to) const;

    // Of the stack after some steps, and of the tiles at its bottom that they leave as they were.
    struct Heights {
        size_t stack = 0, untouched = 0;
    };
    Heights heightsAfter(const View* start, size_t from, size_t to) const;

    size_t endOfStage(const Grid& grid, size_t from, size_t to, QRect wanted, int leastReach) const;
    std::shared_ptr<const View> viewInStages(
        const Grid& grid, size_t from, size_t to, QRect rect) const;
    std::shared_ptr<const View> view(
        const Grid& grid, size_t from, const View* start, size_t to, QRect rect) const;
    std::vector<Tile> tile(
        const Grid& grid, size_t from, const View* start, size_t to, QRect rect) const;
    void apply(const Grid& grid, size_t step, std::vector<Tile>& stack, QRect next) const;
    size_t changedStep(const Grid& grid) const;
    bool keepInputOfChange(const Grid& grid, QRect wanted);
    bool runUpToLastReach(const Grid& grid, QRect wanted, int leastReach);
    bool advance(const Grid& grid, QRect wanted, size_t step);

    const Program& m_program;
    const std::vector<Step>& m_steps;
    RenderCache& m_cache;
    const std::stop_token m_stop;
    const Grid m_mapGrid;
    std::vector<Work> m_work; // for each step, null where it needs none

    size_t m_first = 0; // the first step that begin() has left
    std::shared_ptr<const View> m_start;
};
