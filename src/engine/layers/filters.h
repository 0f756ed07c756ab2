#pragma once

// The catalogue of filters.

inline constexpr char developIdentifier[] = "DevelopAdjustmentLayer";
