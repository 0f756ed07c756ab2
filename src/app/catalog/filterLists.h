#pragma once

#include <QStringList>

// Filters that the user has marked, in that order, and those that were added last, the latest
// first; by their identifiers. What the files hold beside known filters is left out.
QStringList favoriteFilters();
void setFavoriteFilter(const QString& identifier, bool isFavorite);

QStringList recentFilters();
void addRecentFilter(const QString& identifier);
