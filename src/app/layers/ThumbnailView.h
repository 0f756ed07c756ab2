#pragma once

#include <QIcon>
#include <QImage>
#include <QWidget>

#include <functional>
#include <memory>

// A small picture in a row of the layer list, or a sign in its place. Pictures are made on workers
// and known from then on, so that rows which change places don't flicker.
class ThumbnailView : public QWidget {
public:
    ThumbnailView();

    using Answer = std::function<void(const QImage& picture)>;

    // Of something that never changes, seen in this way. Where it isn't known yet, it is made for a
    // box of that many pixels; whoever asks for another one meanwhile drops this answer.
    void showPictureOf(const std::shared_ptr<const void>& subject, quint64 way,
        std::function<void(QSize box, Answer answer)> make);
    void showSign(const QIcon& sign);

    bool isSignShown() const { return !m_sign.isNull(); }
    const QImage& picture() const { return m_picture; } // null until there is one

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void showPicture(const QImage& picture);

    QImage m_picture;
    QIcon m_sign;
    std::shared_ptr<const void> m_awaited; // whose answer is wanted
    quint64 m_way = 0;
};
