#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "editors/ParameterColumn.h"
#include "reports/events.h"

#include <QLabel>

// The sliders of the lens or of the perspective. They work on the photograph of the active layer,
// also when another one becomes active.
class KXLensAndTransformAdjustVC : public KXViewController {
public:
    QLabel* titleLabel = nullptr;
    KXButton *resetButton = nullptr, *doneButton = nullptr;
    ParameterColumn* adjustersContainer = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;

private:
    void addButton(QLayout* head, KXButton*& button, const char* name, const char* title,
        qint64 command, const UserEvent& ofLens, const UserEvent& ofTransform);
    void showActiveLayer();

    KXObservers m_layerObservers;
};
