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
    {
        m_news.add(kKXProcessedThumbnailDidChange, &document, [this] { m_isNew = true; });
        canvas.installEventFilter(this);
        for (QObject* part : canvas.children())
            part->installEventFilter(this);
    }
    int count = 0;

protected:
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Paint && std::exchange(m_isNew, false))
            ++count;
        return false;
    }

private:
    bool m_isNew = false;
    KXObservers m_news;
};
