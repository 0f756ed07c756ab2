#pragma once

#include <QString>

// The user's favorites, by UUID, from run to run and in every copy of the program. Any thread.
namespace FavoriteLooks {

bool contains(const QString& uuid);
void set(const QString& uuid, bool isFavorite);

}
