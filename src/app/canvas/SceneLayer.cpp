#include "canvas/SceneLayer.h"

#include <QPainter>

SceneLayer::~SceneLayer()
{
    needsDisplayBlock = nullptr;
    removeFromSuperlayer();
    for (SceneLayer* layer : m_sublayers)
        layer->m_superlayer = nullptr;
}

// ---- geometry

void SceneLayer::setBounds(QRectF bounds)
{
    m_bounds = bounds;
    setNeedsDisplay();
}

void SceneLayer::setPosition(QPointF position)
{
    m_position = position;
    setNeedsDisplay();
}

void SceneLayer::setAnchorPoint(QPointF anchorPoint)
{
    m_anchorPoint = anchorPoint;
    setNeedsDisplay();
}

static QPointF placeIn(QRectF bounds, QPointF fractions)
{
    return {
        bounds.x() + fractions.x() * bounds.width(), bounds.y() + fractions.y() * bounds.height()};
}

void SceneLayer::setTransform(const QTransform& transform)
{
    m_transform = transform;
    setNeedsDisplay();
}

QTransform SceneLayer::transformToSuperlayer(const QTransform& transform, QPointF position) const
{
    const QPointF anchor = placeIn(m_bounds, m_anchorPoint);
    return QTransform::fromTranslate(-anchor.x(), -anchor.y()) * transform
        * QTransform::fromTranslate(position.x(), position.y());
}

QRectF SceneLayer::frame() const
{
    return transformToSuperlayer(m_transform, m_position).mapRect(m_bounds);
}

void SceneLayer::setFrame(QRectF frame)
{
    const QSizeF size = m_transform.inverted().mapRect(QRectF(QPointF(), frame.size())).size();
    const QRectF bounds(m_bounds.topLeft(), size);
    const QPointF anchor = placeIn(bounds, m_anchorPoint);
    const QRectF aroundAnchor = m_transform.mapRect(bounds.translated(-anchor));
    m_position = frame.topLeft() - aroundAnchor.topLeft();
    setBounds(bounds);
}

QTransform SceneLayer::transformToRoot() const
{
    QTransform result;
    for (const SceneLayer* layer = this; layer->m_superlayer; layer = layer->m_superlayer)
        result *= layer->transformToSuperlayer(layer->m_transform, layer->m_position);
    return result;
}

QTransform SceneLayer::transformTo(const SceneLayer* other) const
{
    return transformToRoot() * other->transformToRoot().inverted();
}

QPointF SceneLayer::convertPoint(QPointF point, const SceneLayer* fromLayer) const
{
    return fromLayer->transformTo(this).map(point);
}

QRectF SceneLayer::convertRect(QRectF rect, const SceneLayer* fromLayer) const
{
    return fromLayer->transformTo(this).mapRect(rect);
}

// ---- the tree

void SceneLayer::addSublayer(SceneLayer* layer) { insertSublayerBelow(layer, nullptr); }

void SceneLayer::insertSublayerBelow(SceneLayer* layer, const SceneLayer* sibling)
{
    layer->removeFromSuperlayer();
    m_sublayers.insert(std::ranges::find(m_sublayers, sibling), layer);
    layer->m_superlayer = this;
    layer->setNeedsDisplay();
}

void SceneLayer::removeFromSuperlayer()
{
    if (!m_superlayer)
        return;
    setNeedsDisplay();
    std::erase(std::exchange(m_superlayer, nullptr)->m_sublayers, this);
}

void SceneLayer::setHidden(bool isHidden)
{
    if (std::exchange(m_isHidden, isHidden) != isHidden)
        setNeedsDisplay();
}

void SceneLayer::setContents(const QImage& contents)
{
    m_contents = contents;
    setNeedsDisplay(m_bounds);
}

// ---- animations

template <class T> void SceneLayer::animate(Motion<T>& motion, const T& from, double seconds)
{
    motion.from = from;
    motion.progress = 0;
    m_toldStop = false;
    const auto step = [this, &motion](double progress) {
        motion.progress = progress;
        setNeedsDisplay();
    };
    motion.animation.start(seconds, step, m_guard([this, &motion](bool isFinished) {
        if (isFinished && !isAnimating() && !std::exchange(m_toldStop, true) && animationDidStop)
            animationDidStop();
    }));
}

void SceneLayer::animateTransform(const QTransform& from, double seconds)
{
    animate(m_transformMotion, from, seconds);
}

void SceneLayer::animatePosition(QPointF from, double seconds)
{
    animate(m_positionMotion, from, seconds);
}

void SceneLayer::stopAnimations()
{
    m_transformMotion.animation.stop();
    m_positionMotion.animation.stop();
    m_transformMotion.progress = m_positionMotion.progress = 1;
}

static QPointF between(QPointF a, QPointF b, double share) { return a + (b - a) * share; }

static QTransform between(const QTransform& a, const QTransform& b, double share)
{
    const auto mix = [share](double from, double to) { return from + (to - from) * share; };
    return {mix(a.m11(), b.m11()), mix(a.m12(), b.m12()), mix(a.m21(), b.m21()),
        mix(a.m22(), b.m22()), mix(a.dx(), b.dx()), mix(a.dy(), b.dy())};
}

QTransform SceneLayer::shownTransform() const
{
    const auto& [from, progress, animation] = m_transformMotion;
    return progress < 1 ? between(from, m_transform, progress) : m_transform;
}

QPointF SceneLayer::shownPosition() const
{
    const auto& [from, progress, animation] = m_positionMotion;
    return progress < 1 ? between(from, m_position, progress) : m_position;
}

QRectF SceneLayer::shownFrame() const
{
    return transformToSuperlayer(shownTransform(), shownPosition()).mapRect(m_bounds);
}

bool SceneLayer::isAnimating() const
{
    return m_transformMotion.animation.isRunning() || m_positionMotion.animation.isRunning();
}

// ---- painting

const SceneLayer* SceneLayer::root() const { return m_superlayer ? m_superlayer->root() : this; }

void SceneLayer::setNeedsDisplay() const
{
    if (const auto& block = root()->needsDisplayBlock)
        block(root()->bounds());
}

void SceneLayer::setNeedsDisplay(QRectF rect) const
{
    if (const auto& block = root()->needsDisplayBlock)
        block(transformToRoot().mapRect(rect));
}

void SceneLayer::paint(QPainter& painter) const
{
    if (m_isHidden)
        return;
    const QTransform old = painter.transform();
    painter.setTransform(transformToSuperlayer(shownTransform(), shownPosition()), true);
    draw(painter);
    for (const SceneLayer* layer : m_sublayers)
        layer->paint(painter);
    painter.setTransform(old);
}

void SceneLayer::draw(QPainter& painter) const
{
    if (!m_contents.isNull())
        drawImage(painter, m_bounds, m_contents);
}

// Scaled by the painter and not by the target, so that an image that fits is copied as it is. Qt
// would scale all of it for every small place that is painted.
void SceneLayer::drawImage(QPainter& painter, QRectF rect, const QImage& image)
{
    const QTransform old = painter.transform();
    painter.setTransform(QTransform(rect.width() / image.width(), 0, 0,
                             -rect.height() / image.height(), rect.left(), rect.bottom()),
        true);
    const QRect part = painter.clipBoundingRect().toAlignedRect().adjusted(-2, -2, 2, 2);
    const QRect seen = painter.hasClipping() ? part & image.rect() : image.rect();
    if (!seen.isEmpty())
        painter.drawImage(seen.topLeft(), image, seen);
    painter.setTransform(old);
}
