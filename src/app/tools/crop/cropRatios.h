#pragma once

#include "basics/Result.h"
#include "menus/KXMenu.h"

#include <QSizeF>

// The ratios that a frame can be given. All mean the picture as it is seen.

QString ratioButtonTitleForAspectRatio(QSizeF ratio);
bool isFacebookAspectRatio(QSizeF ratio);

// Typed ones, the newest first. All documents share them.
QList<QSizeF> customRatios();
Result<> addCustomRatio(QSizeF ratio); // drops the oldest of six; none that is offered already

// The chosen one is checked; typing another one begins with `enterCustom`.
std::shared_ptr<KXMenu> cropRatioMenu(QSizeF chosen,
    const std::function<void(QSizeF ratio)>& choose, std::function<void()> enterCustom);
