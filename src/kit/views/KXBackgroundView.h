#pragma once

#include <QPixmap>
#include <QWidget>

// Behind the content of a panel: a color or a tiled pattern, and over it a picture.
class KXBackgroundView : public QWidget {
public:
    enum ContentMode { Stretch, Fit, Fill }; // how the picture takes the view

    bool applyGradient = false; // darkens the picture towards its bottom
    bool drawsSelectionFrame = false;
    bool canMoveWindow = false; // by dragging the view

    using QWidget::QWidget;

    void setBackgroundColor(const QColor& color); // in place of the pattern
    void setPatternImageName(const QString& name);
    void setBackgroundImage(const QPixmap& image);
    void setBackgroundImageName(const QString& name); // shown while there is no other picture
    void setContentMode(ContentMode mode);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    QRectF placeOfImage() const;
    void paintImage(QPainter& painter);

    QColor m_backgroundColor;
    QString m_patternImageName, m_backgroundImageName;
    QPixmap m_backgroundImage;
    ContentMode m_contentMode = Stretch;
};

// Darkens what lies behind it towards all four edges.
class KXBackgroundGradientView : public QWidget {
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent* event) override;
};
