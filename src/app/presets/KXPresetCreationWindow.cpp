#include "presets/KXPresetCreationWindow.h"

#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QDialogButtonBox>

static constexpr int kWidth = 320;

KXPresetCreationWindow* KXPresetCreationWindow::executeForWindow(
    QWidget* window, const Question& question, Callback callback)
{
    auto* sheet = new KXPresetCreationWindow(question, std::move(callback));
    sheet->showInWindow(window);
    return sheet;
}

KXPresetCreationWindow::KXPresetCreationWindow(const Question& question, Callback callback)
    : m_callback(std::move(callback))
{
    setWindowTitle(question.title);
    setWindowModality(Qt::WindowModal);
    QVBoxLayout* rows = addRows();
    rows->setSpacing(12);
    rows->addStrut(kWidth);

    rows->addWidget(nameTextField = new QLineEdit(question.text));
    nameTextField->setAccessibleName(question.title);
    nameTextField->selectAll();
    rows->addWidget(errorLabel = new QLabel);
    errorLabel->setWordWrap(true);
    errorLabel->hide();
    setTextColor(errorLabel, theme().warning);
    if (question.savesDCP) {
        rows->addWidget(saveDCPButton = new QCheckBox(localized("Save the camera profile, too")));
        saveDCPButton->setChecked(*question.savesDCP);
    }

    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    rows->addWidget(buttons);
    okButton = buttons->button(QDialogButtonBox::Ok);
    okButton->setText(question.okButtonTitle);
    const auto validate = [this] { okButton->setEnabled(!name().isEmpty()); };
    connect(nameTextField, &QLineEdit::textChanged, this, validate);
    validate();
    connect(buttons, &QDialogButtonBox::accepted, this, &KXPresetCreationWindow::onOk);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

void KXPresetCreationWindow::onOk()
{
    const auto savesDCP = saveDCPButton ? std::optional(saveDCPButton->isChecked()) : std::nullopt;
    const Result<> accepted = m_callback(name(), savesDCP);
    if (accepted)
        return accept();
    errorLabel->setText(accepted.error().text);
    errorLabel->show();
    nameTextField->setFocus();
    nameTextField->selectAll();
}
