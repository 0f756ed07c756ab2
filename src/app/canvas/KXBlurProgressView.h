#pragma once

#include "views/KXAbstractBackgroundView.h"

#include <functional>

// Holds the place of what may cover the canvas while a tool is left. Nothing does so far, so that
// the next step comes at once.
class KXBlurProgressView : public KXAbstractBackgroundView {
public:
    explicit KXBlurProgressView(QWidget* parent = nullptr)
        : KXAbstractBackgroundView(parent)
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        hide();
    }

    void showWithContentsOfView(QWidget*, const std::function<void()>& completion) { completion(); }
};
