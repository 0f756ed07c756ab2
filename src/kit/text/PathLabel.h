#pragma once

#include <QLabel>

// A path or a file name in one row, shortened in its middle where there is no room. Its text is
// always the whole path.
class PathLabel : public QLabel {
public:
    PathLabel() { setTextFormat(Qt::PlainText); }

    QSize minimumSizeHint() const override { return {40, QLabel::minimumSizeHint().height()}; }

protected:
    void paintEvent(QPaintEvent* event) override;
};
