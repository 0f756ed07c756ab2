#include "dialogs/FileThumbnails.h"

#include "theme/painting.h"
#include "theme/theme.h"
#include "time/KXDelayedCall.h"

#include <QPainter>

static constexpr int kMostAtOnce = 4;
static constexpr int kMostIcons = 600; // a 4K screen shows 300

static QPixmap emptyPicture(QSize size)
{
    QPixmap picture(size);
    picture.fill(Qt::transparent);
    return picture;
}

// All pictures have one size, so that their names stand in rows.
static QSize sizeOfPictures(int side) { return {side, side * 3 / 4}; }

static QPixmap fitted(const QImage& image, QSize size)
{
    QPixmap picture = emptyPicture(size);
    QRectF place({}, QSizeF(image.size()).scaled(size, Qt::KeepAspectRatio));
    place.moveCenter(QRectF(picture.rect()).center());
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, image);
    return picture;
}

static QPixmap iconInMiddle(const QIcon& icon, int side, const QColor& color, QSize size)
{
    QPixmap picture = emptyPicture(size);
    QRectF square(0, 0, side, side);
    square.moveCenter(QRectF(picture.rect()).center());
    QPainter painter(&picture);
    paintIcon(painter, icon, square, color);
    return picture;
}

// Quiet beside the photographs, and as large as its place in a table.
static QIcon makeSign(const QString& name, int side)
{
    const QIcon icon = QIcon::fromTheme(name);
    QIcon sign(iconInMiddle(icon, side / 3, theme().disabledText, sizeOfPictures(side)));
    for (const int small : {16, 32, 48})
        sign.addPixmap(iconInMiddle(icon, small, theme().secondaryText, {small, small}));
    return sign;
}

FileThumbnails::FileThumbnails(
    ThumbnailReader reader, int side, std::function<void(const QString& path)> didRead)
    : m_reader(std::move(reader))
    , m_side(side)
    , m_file(makeSign("viewimage", side))
    , m_folder(makeSign("folder-symbolic", side))
    , m_didRead(std::move(didRead))
    , m_icons(kMostIcons)
{
}

QIcon FileThumbnails::iconOfFile(const QString& path)
{
    if (const QIcon* known = m_icons.object(path))
        return *known;
    m_waiting << path;
    callLater(0, m_guard([this] { readNext(); })); // the asking view is painting
    m_icons.insert(path, new QIcon(m_file));
    return m_file;
}

void FileThumbnails::readNext()
{
    while (!m_waiting.isEmpty() && !m_icons.contains(m_waiting.last()))
        m_waiting.removeLast(); // the user has scrolled on long ago
    if (m_waiting.isEmpty() || m_running == kMostAtOnce || !m_reader)
        return;
    ++m_running;
    const QString path = m_waiting.takeLast();
    m_reader(path, m_side, m_guard([=, this](const QImage& picture) {
        --m_running;
        if (!picture.isNull()) {
            m_icons.insert(path, new QIcon(fitted(picture, sizeOfPictures(m_side))));
            m_didRead(path);
        }
        callLater(0, m_guard([this] { readNext(); }));
    }));
}
