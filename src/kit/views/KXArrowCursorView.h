#pragma once

#include "views/KXAbstractBackgroundView.h"

// Shows the arrow over itself, whatever cursor the view behind has. Views on it may have their own.
class KXArrowCursorView : public KXAbstractBackgroundView {
public:
    explicit KXArrowCursorView(QWidget* parent = nullptr)
        : KXAbstractBackgroundView(parent)
    {
        setCursor(Qt::ArrowCursor);
    }
};

using KXArrowBackgroundView = KXArrowCursorView;
