#pragma once

#include "document/KXDocument.h"

#include <QCoreApplication>

inline void waitUntil(auto isDone)
{
    while (!isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

inline void waitSeconds(double seconds)
{
    bool isOver = false;
    callLater(seconds, [&] { isOver = true; });
    waitUntil([&] { return isOver; });
}

// Counts the pictures that reach the window.
class PaintedPictures : public QObject {
public:
    PaintedPictures(KXDocument& document, QWidget& canvas)
        : PaintedPictures(canvas)
    {
        m_news.add(kKXProcessedThumbnailDidChange, &document, [this] { m_isNew = true; });
    }
    int count = 0;

protected:
    explicit PaintedPictures(QWidget& canvas)
    {
        canvas.installEventFilter(this);
        for (QObject* part : canvas.children())
            part->installEventFilter(this);
    }

    bool m_isNew = false; // counts with the next painting

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Paint && std::exchange(m_isNew, false))
            ++count;
        return false;
    }

private:
    KXObservers m_news;
};
