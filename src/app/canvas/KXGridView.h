#pragma once

#include "notifications/Notice.h"

#include <QWidget>

// A slider that bends lines has the pointer (true), or has it no more. Object: the document.
inline constexpr Notice<bool> kKXSliderViewHighlightedNotification{
    "kKXSliderViewHighlightedNotification"};

// Lines over the visible part of the picture that help to put it straight. Clicks pass through.
class KXGridView : public QWidget {
public:
    explicit KXGridView(QWidget* parent = nullptr);

    bool isVisibleBeforeZoom = false; // true: the grid comes back after the zoom

protected:
    void paintEvent(QPaintEvent* event) override;
};
