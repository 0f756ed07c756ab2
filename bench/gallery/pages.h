#pragma once

#include <QWidget>

#include <functional>

// A page of the gallery: what one room of the kit has, in every state.
struct GalleryPage {
    QString title;
    std::function<QWidget*()> make;
    // Opens what shows only on request: "menu", "sheet", ... With an empty name nothing happens.
    std::function<void(QWidget* page, const QString& name)> open = {};
};
bool addGalleryPage(GalleryPage page); // true, so that a page can register itself

// A part of a page under its name.
QWidget* galleryGroup(const QString& title, const QList<QWidget*>& views);
