#pragma once

#include "animation/KXAnimation.h"
#include "basics/KXGuard.h"

#include <QImage>
#include <QTransform>

#include <vector>

class QPainter;

// A rectangle in the scene of the canvas, with what it shows and the layers that lie on it. All
// coordinates have their origin at the bottom left.
//
// The transform turns and scales the layer about its anchor point, which lies at the position in
// the superlayer. Values hold at once; an animation only plays towards them on the screen.
class SceneLayer {
public:
    SceneLayer() = default;
    virtual ~SceneLayer(); // leaves its superlayer; its sublayers are without one then
    SceneLayer(const SceneLayer&) = delete;
    SceneLayer& operator=(const SceneLayer&) = delete;

    QRectF bounds() const { return m_bounds; }
    void setBounds(QRectF bounds);
    QPointF position() const { return m_position; }
    void setPosition(QPointF position);
    QPointF anchorPoint() const { return m_anchorPoint; } // in fractions of the bounds
    void setAnchorPoint(QPointF anchorPoint);
    QTransform transform() const { return m_transform; }
    void setTransform(const QTransform& transform);
    QRectF frame() const; // what it covers in the superlayer
    void setFrame(QRectF frame); // keeps the transform, so a quarter turn swaps width and height

    QTransform transformTo(const SceneLayer* other) const; // of the same scene
    QPointF convertPoint(QPointF point, const SceneLayer* fromLayer) const;
    QRectF convertRect(QRectF rect, const SceneLayer* fromLayer) const;

    SceneLayer* superlayer() const { return m_superlayer; }
    const std::vector<SceneLayer*>& sublayers() const { return m_sublayers; } // the lowest first
    void addSublayer(SceneLayer* layer); // on top
    void insertSublayerBelow(SceneLayer* layer, const SceneLayer* sibling);
    void removeFromSuperlayer();

    bool isHidden() const { return m_isHidden; }
    void setHidden(bool isHidden);
    QImage contents() const { return m_contents; } // fills the bounds
    void setContents(const QImage& contents);

    // Both play from where the layer seems to be to where it is.
    void animateTransform(const QTransform& from, double seconds);
    void animatePosition(QPointF from, double seconds);
    void stopAnimations(); // the layer jumps to its place
    QRectF shownFrame() const;
    QTransform shownTransform() const;
    QPointF shownPosition() const;
    bool isAnimating() const;
    std::function<void()> animationDidStop; // both have played to their end

    // Of the layer below all others: a place in it has to be painted anew.
    std::function<void(QRectF rect)> needsDisplayBlock;
    void setNeedsDisplay() const; // the whole scene
    void setNeedsDisplay(QRectF rect) const; // this place of the layer

    void paint(QPainter& painter) const; // in coordinates of the superlayer, with what lies on it

protected:
    virtual void draw(QPainter& painter) const; // in its own coordinates

    // An image into a rectangle, upright in a scene whose y grows upwards.
    static void drawImage(QPainter& painter, QRectF rect, const QImage& image);

private:
    QTransform transformToSuperlayer(const QTransform& transform, QPointF position) const;
    QTransform transformToRoot() const;
    const SceneLayer* root() const;
    template <class T> struct Motion {
        T from;
        double progress = 1;
        KXAnimation animation;
    };
    template <class T> void animate(Motion<T>& motion, const T& from, double seconds);

    QRectF m_bounds;
    QPointF m_position, m_anchorPoint{0.5, 0.5};
    QTransform m_transform;
    SceneLayer* m_superlayer = nullptr;
    std::vector<SceneLayer*> m_sublayers;
    bool m_isHidden = false;
    QImage m_contents;
    Motion<QTransform> m_transformMotion;
    Motion<QPointF> m_positionMotion;
    bool m_toldStop = true;
    KXGuard m_guard;
};
