#pragma once

#include <QIcon>

// A picture by the name that panels use for it; null when there is none. Without a picture of
// their own, "..._on", "..._hover" and "..._over" show the plain one.
QIcon properImageNamed(const QString& name);

QStringList namesOfThemePictures(); // those that the icon theme gives, sorted
