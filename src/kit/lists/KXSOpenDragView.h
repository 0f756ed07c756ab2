#pragma once

#include <QUrl>
#include <QWidget>

#include <functional>

class QDropEvent;

// Takes files from other programs. The view lies over a part of its parent and shows a frame while
// files are welcome. Clicks go to the views below, and so do drags that one of them takes itself.
class KXSOpenDragView : public QWidget {
public:
    explicit KXSOpenDragView(QWidget* parent = nullptr);

    // Both get local files only, at least one.
    std::function<bool(const QList<QUrl>& urls)> validateURLs; // without it all are welcome
    std::function<void(const QList<QUrl>& urls)> didReceiveURLs;

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* parent, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void observeParent();
    bool handleDrag(QEvent* event, QPoint offset); // true when it was one for this view
    bool accepts(const QList<QUrl>& urls) const;
    bool answer(QDropEvent* drag, QPoint offset);
    bool receive(QDropEvent* drop, QPoint offset);
    void setWelcoming(bool isWelcoming);

    bool m_accepts = false; // the files that are over the parent
    bool m_isWelcoming = false; // accepted files are over this view
};

using KXBatchPreviewDragView = KXSOpenDragView;
