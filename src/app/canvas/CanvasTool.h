#pragma once

#include "views/KXMouseEvent.h"

#include <QCursor>

#include <memory>
#include <optional>

class KXBeginDrawViewController;
class KXDocument;
class KXImageView;
class KXPreviewAdditionalToolbar;
class PreviewRoad;
class QPainter;

// What a tool works with, for as long as it lives.
struct Canvas {
    std::shared_ptr<KXDocument> document;
    KXImageView& view; // where the picture lies, and how it moves
    PreviewRoad& road; // what is rendered of it
    KXBeginDrawViewController& hint; // how a tool begins; empty when it comes
    KXPreviewAdditionalToolbar& toolbar; // below the picture, hidden when it comes
};

// A tool while it is in use on the canvas: made when its mode is entered, ended when the mode has
// been left. The constructor takes what the tool needs, the destructor gives it back; each may hold
// the change of mode with transitHold() while that takes time.
//
// Points are those of the view, y grows upwards. What a tool doesn't want is the hand's: it moves
// and zooms the picture.
class CanvasTool {
public:
    virtual ~CanvasTool() = default;

    // The way out begins: keep what was done, or give it up. A tool that fails to says why, calls
    // transitCancel() and goes on. Not called when the document closes.
    virtual void finish(bool /*apply*/) { }

    // ---- mouse and pen

    virtual bool leftMouseDown(const KXMouseEvent&) { return false; } // true: the drag is its own
    virtual void leftMouseDragged(const KXMouseEvent&) { }
    virtual void leftMouseUp(const KXMouseEvent&) { }
    virtual bool rightMouseDown(const KXMouseEvent&) { return false; } // true: no menu
    virtual void mouseMoved(const KXMouseEvent&) { } // without a button
    virtual void mouseExited() { }
    virtual std::optional<QCursor> cursorAt(QPointF) const { return {}; }
    virtual void handIsHeld(bool /*isHeld*/) { } // by the space bar, which lends it the pointer

    // ---- the picture

    virtual void paint(QPainter&) const { } // above it
    virtual void pictureDidMove() { } // or was zoomed

    virtual void sharpPictureDidCome() { } // of the part that is seen, in full quality

    // What the canvas renders by itself when the picture changes.
    enum Renders {
        Everything,
        NoMasks, // the mask is only a mark, which no rendering shows
        OnlySharp, // rough ones would mislead
        Nothing, // the tool shows its own
    };
    virtual Renders renders() const { return Everything; }
};
