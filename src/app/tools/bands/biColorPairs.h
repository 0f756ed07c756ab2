#pragma once

#include <QColor>

// Colors for sky and ground that go well together.
struct BiColorPair {
    int number; // as it is stored
    const char* title; // of the first one of a group; the others have none
    QColor topColor, bottomColor;
};

inline constexpr BiColorPair biColorPairs[]{
    {1, "Brown", {59, 0, 0}, {241, 215, 70}},
    {2, "", {84, 25, 0}, {238, 202, 91}},
    {3, "", {191, 69, 0}, {255, 242, 13}},
    {4, "Cool/Warm", {0, 91, 163}, {242, 196, 13}},
    {5, "", {0, 75, 160}, {242, 150, 13}},
    {6, "", {0, 32, 70}, {219, 127, 13}},
    {7, "Green/Brown", {9, 61, 0}, {255, 211, 10}},
    {8, "", {33, 50, 0}, {242, 219, 80}},
    {9, "", {106, 113, 0}, {255, 219, 33}},
    {10, "Moss", {2, 50, 0}, {185, 211, 91}},
    {11, "", {145, 136, 0}, {240, 200, 53}},
    {12, "", {9, 60, 65}, {202, 217, 141}},
    {13, "Violet/Pink", {90, 3, 83}, {188, 120, 105}},
    {14, "", {104, 2, 42}, {187, 120, 105}},
    {15, "", {204, 51, 76}, {202, 105, 38}},
};
