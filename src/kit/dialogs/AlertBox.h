#pragma once

#include "dialogs/KXDialogs.h"

#include <QMessageBox>

// Escape and closing press the only button or "Cancel"; without either they leave no answer.
class AlertBox : public QMessageBox {
public:
    AlertBox(const KXAlert& alert, std::shared_ptr<KXAlertAnswer> answer, QWidget* window);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void addTexts(const KXAlert& alert);
    void addButtons(const QStringList& titles);
    void leave();

    QList<QAbstractButton*> m_buttons;
};
