// The furniture of the evening, each put into the scene with one call.
#pragma once

#include "Materials.h"

void addWindow(Scene&);
void addRoom(Scene&);
void addTable(Scene&, float height);
void addLamp(Scene&, float tableHeight);
void addBook(Scene&, const glm::mat4& place, vec3 size, vec3 color, float seed);
void addOpenBook(Scene&, vec3 place, float turned);
void addSpectacles(Scene&, vec3 place, float turned);
void addShelf(Scene&);
void addCup(Scene&, vec3 place, float turned);
void addFruitBowl(Scene&, vec3 place);
void addOrange(Scene&, vec3 place, float radius, float turned);
void addHalfOrange(Scene&, vec3 place, float radius, float leaning, float turned);
void addPear(Scene&, vec3 place, float leaning, float turned);
void addTulips(Scene&, vec3 place);
void addPetal(Scene&, vec3 place, float turned, vec3 color);
void addIvy(Scene&, vec3 pot);
void addBottle(Scene&, vec3 place, float height, float width, vec3 absorbed);
void addCurtain(Scene&, float left, float right, float floor);
