#pragma once

#include <QPointer>
#include <QWidget>

#include <vector>

// A place for the view of a panel. Content that is taken out lives on with its owner.
class KXContainer : public QWidget {
public:
    using QWidget::QWidget;

    void addContentWithFitToSize(QWidget* view);
    void updateContentWithFitToSize(QWidget* view); // in place of another one
    // In the middle, as large as it wants to be; shifted to the right and down.
    void addContentWithAlignCenter(QWidget* view, double xShift = 0, double yShift = 0);
    void removeContent();

    void setUserInteractionDisabled(bool isDisabled); // clicks on it do nothing

protected:
    bool event(QEvent* event) override;

private:
    struct CenteredView {
        QPointer<QWidget> view;
        QPointF shift;
    };
    void centerViews();

    std::vector<CenteredView> m_centeredViews;
};
