#include "layers/ThumbnailView.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QCache>
#include <QPainter>
#include <QPointer>

static constexpr QSize kSize(36, 24);

namespace {

struct Known {
    std::weak_ptr<const void> subject; // its place in memory may be that of another one by now
    QImage picture;
};
using Key = std::pair<const void*, quint64>;

} // namespace

static QCache<Key, Known>& knownPictures()
{
    static QCache<Key, Known> pictures(200);
    return pictures;
}

ThumbnailView::ThumbnailView() { setFixedSize(kSize); }

void ThumbnailView::showPictureOf(const std::shared_ptr<const void>& subject, quint64 way,
    std::function<void(QSize box, Answer answer)> make)
{
    const Key key(subject.get(), way);
    const Known* known = knownPictures().object(key);
    if (known && known->subject.lock() == subject) {
        m_awaited = nullptr;
        return showPicture(known->picture);
    }
    if (m_awaited == subject && m_way == way)
        return; // it is being made

    showPicture({});
    m_awaited = subject;
    m_way = way;
    make(kSize * devicePixelRatio(), [=, this, self = QPointer(this)](const QImage& picture) {
        knownPictures().insert(key, new Known{subject, picture});
        if (self && m_awaited == subject && m_way == way) {
            m_awaited = nullptr;
            showPicture(picture);
        }
    });
}

void ThumbnailView::showPicture(const QImage& picture)
{
    m_sign = {};
    m_picture = picture;
    update();
}

void ThumbnailView::showSign(const QIcon& sign)
{
    m_awaited = nullptr;
    m_picture = {};
    m_sign = sign;
    update();
}

void ThumbnailView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (!m_sign.isNull()) {
        QRectF square(0, 0, 16, 16);
        square.moveCenter(QRectF(rect()).center());
        return paintIcon(painter, m_sign, square, theme().secondaryText);
    }
    if (m_picture.isNull())
        return;
    QRectF place({}, QSizeF(m_picture.size()).scaled(size(), Qt::KeepAspectRatio));
    place.moveCenter(QRectF(rect()).center());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, m_picture);
    paintShape(painter, place, 0, {}, theme().line); // a dark picture ends somewhere, too
}
