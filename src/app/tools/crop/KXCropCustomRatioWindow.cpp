#include "tools/crop/KXCropCustomRatioWindow.h"

#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "tools/crop/KXCropRatioFormatter.h"

#include <QDialogButtonBox>

KXCropCustomRatioWindow::KXCropCustomRatioWindow()
{
    setWindowTitle(localized("Enter Custom Aspect Ratio"));
    setWindowModality(Qt::WindowModal);
    QVBoxLayout* rows = addRows();
    rows->addStrut(320); // wide enough for the title, which says what is asked

    auto* sides = new QHBoxLayout;
    rows->addLayout(sides);
    sides->addStretch();
    widthTextField = addSide(sides, "widthTextField", localized("Width"));
    sides->addWidget(new QLabel(":"));
    heightTextField = addSide(sides, "heightTextField", localized("Height"));
    sides->addStretch();

    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    rows->addWidget(buttons);
    okButton = buttons->button(QDialogButtonBox::Ok);
    connect(buttons, &QDialogButtonBox::accepted, this, &KXCropCustomRatioWindow::onOk);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    widthTextField->selectAll();
}

QLineEdit* KXCropCustomRatioWindow::addSide(
    QHBoxLayout* row, const char* name, const QString& accessibleName)
{
    QLineEdit* field = numberField(accessibleName);
    field->setObjectName(name);
    field->setValidator(new KXCropRatioFormatter(field));
    field->setText("1");
    row->addWidget(field);
    return field;
}

// What has to be mended is shown first, so that nobody gets another ratio than they see.
void KXCropCustomRatioWindow::onOk()
{
    for (QLineEdit* field : {widthTextField, heightTextField}) {
        if (field->hasAcceptableInput())
            continue;
        field->setText(QString::number(KXCropRatioFormatter::valueForText(field->text()), 'g', 8));
        field->setFocus();
        field->selectAll();
        return;
    }
    callback({KXCropRatioFormatter::valueForText(widthTextField->text()),
        KXCropRatioFormatter::valueForText(heightTextField->text())});
    accept();
}
