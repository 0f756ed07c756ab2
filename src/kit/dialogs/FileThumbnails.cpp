#include "dialogs/FileThumbnails.h"

#include "theme/painting.h"
#include "theme/theme.h"
#include "time/KXDelayedCall.h"

#include <QPainter>

static constexpr int kMostAtOnce = 4;

// All pictures have one size, so that their names stand in rows.
static QPixmap emptyPicture(int side)
{
    QPixmap empty(side, side * 3 / 4);
    empty.fill(Qt::transparent);
    return empty;
}

static QPixmap onEmptyPicture(const QImage& image, int side)
{
    QPixmap picture = emptyPicture(side);
    QRectF place({}, QSizeF(image.size()).scaled(picture.size(), Qt::KeepAspectRatio));
    place.moveCenter(QRectF(picture.rect()).center());
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, image);
    return picture;
}

// Quiet beside the photographs, and as large as its place in a table.
static QIcon makeSign(const QString& name, int side)
{
    const QIcon icon = QIcon::fromTheme(name);
    QPixmap large = emptyPicture(side);
    QRectF square(0, 0, side / 3., side / 3.);
    square.moveCenter(QRectF(large.rect()).center());
    QPainter painter(&large);
    paintIcon(painter, icon, square, theme().disabledText);
    painter.end();

    QIcon sign(large);
    for (const int small : {16, 32, 48}) {
        QPixmap picture(small, small);
        picture.fill(Qt::transparent);
        QPainter smallPainter(&picture);
        paintIcon(smallPainter, icon, picture.rect(), theme().secondaryText);
        smallPainter.end();
        sign.addPixmap(picture);
    }
    return sign;
}

FileThumbnails::FileThumbnails(
    ThumbnailReader reader, int side, std::function<void(const QString& path)> didRead)
    : m_reader(std::move(reader))
    , m_side(side)
    , m_file(makeSign("viewimage", side))
    , m_folder(makeSign("folder-symbolic", side))
    , m_didRead(std::move(didRead))
{
}

QIcon FileThumbnails::iconOfFile(const QString& path)
{
    const auto known = m_icons.constFind(path);
    if (known != m_icons.cend())
        return *known;
    m_waiting << path;
    callLater(0, m_guard([this] { readNext(); })); // the asking view is painting
    return m_icons[path] = m_file;
}

void FileThumbnails::readNext()
{
    if (m_waiting.isEmpty() || m_running == kMostAtOnce || !m_reader)
        return;
    ++m_running;
    const QString path = m_waiting.takeLast();
    m_reader(path, m_side, m_guard([=, this](const QImage& picture) {
        --m_running;
        if (!picture.isNull()) {
            m_icons[path] = onEmptyPicture(picture, m_side);
            m_didRead(path);
        }
        callLater(0, m_guard([this] { readNext(); }));
    }));
}
