#pragma once

#include "basics/Result.h"
#include "sheets/KXAbstractOverlayWindow.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include <optional>

// Asks for the name of a look or a workspace.
class KXPresetCreationWindow : public KXAbstractOverlayWindow {
public:
    struct Question {
        QString title{}, text{}, okButtonTitle{};
        std::optional<bool> savesDCP{}; // whether the camera profile belongs to the look, if asked
    };
    // Gets the name without blanks around it. A failure is shown, and the window stays.
    using Callback = std::function<Result<>(const QString& name, std::optional<bool> savesDCP)>;

    static KXPresetCreationWindow* executeForWindow(
        QWidget* window, const Question& question, Callback callback);

    QLineEdit* nameTextField = nullptr;
    QLabel* errorLabel = nullptr;
    QCheckBox* saveDCPButton = nullptr; // null: not asked
    QPushButton* okButton = nullptr;

private:
    KXPresetCreationWindow(const Question& question, Callback callback);
    QString name() const { return nameTextField->text().trimmed(); }
    void onOk();

    const Callback m_callback;
};
