#pragma once

#include "notifications/KXObservers.h"
#include "processor/KXImageProcessor.h"

#include <QImage>
#include <QWidget>

// The whole picture, upright and as large as there is room for it.
class PictureView : public QWidget {
public:
    void setProcessor(std::shared_ptr<KXImageProcessor> processor); // null: nothing is shown

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void render();

    std::shared_ptr<KXImageProcessor> m_processor;
    QImage m_image;
    bool m_isRendering = false, m_needsRender = false;
    KXObservers m_observers;
    KXGuard m_guard;
};
