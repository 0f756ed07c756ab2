#pragma once

#include "animation/KXAnimation.h"
#include "views/KXAbstractBackgroundView.h"

// A text on a plate of its own. Changes of text and color fade.
class KXCATextLabel : public KXAbstractBackgroundView {
public:
    explicit KXCATextLabel(QWidget* parent = nullptr);

    QString title() const { return m_title; }
    void setTitle(const QString& title); // is localized
    void setTitleColor(const QColor& color); // the program's text color at first
    void setAlignment(Qt::Alignment alignment); // across; centered at first
    void setMultiline(bool isMultiline); // wraps the text and fills the height
    void setImplicitAnimationsEnabled(bool isEnabled); // true at first

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    struct Text {
        QString string;
        QColor color;
    };
    void fadeTo(Text text);
    void paintText(QPainter& painter, const Text& text, double alpha) const;

    QString m_title;
    Text m_text, m_oldText;
    Qt::Alignment m_alignment = Qt::AlignHCenter;
    bool m_isMultiline = false, m_isAnimated = true;
    double m_progress = 1; // from the old text to the new one
    KXAnimation m_fading;
};
