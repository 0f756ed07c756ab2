#pragma once

#include <QLabel>

// A picture fitted into whatever room there is, with rounded corners.
class PicturePreview : public QLabel {
public:
    enum class Fit { Inside, Fill };
    explicit PicturePreview(Fit fit, QWidget* parent = nullptr);

    QSize sizeHint() const override { return {320, 213}; }
    QSize minimumSizeHint() const override { return {}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const Fit m_fit;
};
