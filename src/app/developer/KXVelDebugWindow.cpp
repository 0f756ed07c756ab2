#include "developer/KXVelDebugWindow.h"

#include "controls/formControls.h"
#include "document/KXDocument.h"
#include "window/KXWindowController.h"

static std::shared_ptr<KXDocument> currentDocument()
{
    return KXWindowController::sharedWindowController().document();
}

static KXVelDebugModel& values()
{
    return *currentDocument()->appState()->settings<KXVelDebugModel>();
}

KXVelDebugWindow::KXVelDebugWindow()
{
    using Model = KXVelDebugModel;
    setObjectName(name);
    setWindowTitle("Preview Values");
    auto* form = new QFormLayout;
    addRows()->addLayout(form);
    addSwitch(form, enableLowResButton, "enableLowResButton", "A rough preview comes first",
        &Model::setEnableLowRes);
    addSwitch(form, showDevelopButton, "showDevelopButton", "The catalog shows development filters",
        &Model::setShowDevelopFilters);
    addNumber(form, retinaScale, "retinaScale", "Scale of the rough one, sharp screens", 0.1, 1,
        &Model::setLowresRetinaScale);
    addNumber(form, nonRetinaScale, "nonRetinaScale", "Scale of the rough one, others", 0.1, 1,
        &Model::setLowresNonRetinaScale);
    addNumber(form, minSideLengthField, "minSideLengthField", "Shortest side, in pixels", 50, 10000,
        &Model::setMinSideLength);
    addNumber(form, maxSideLength, "maxSideLength", "Longest side, in pixels", 50, 10000,
        &Model::setMaxSideLength);
    form->addRow(outlet(lcpStatusLabel, "lcpStatusLabel", secondaryLabel()));

    form->addRow(outlet(resetButton, "resetButton", formButton("Reset to Defaults")));
    connect(resetButton, &QPushButton::clicked, this, [this] {
        values().resetToDefault();
        reload();
    });
    m_observers.add(KXDocumentNotification::loadCompleted, {}, [this] { reload(); });
    reload();
}

void KXVelDebugWindow::addSwitch(QFormLayout* form, QCheckBox*& box, const char* outletName,
    const char* title, void (KXVelDebugModel::*set)(bool))
{
    form->addRow(outlet(box, outletName, formCheckBox(title)));
    connect(box, &QCheckBox::clicked, this, [=](bool isOn) { (values().*set)(isOn); });
}

void KXVelDebugWindow::addNumber(QFormLayout* form, QLineEdit*& field, const char* outletName,
    const char* title, double least, double most, void (KXVelDebugModel::*set)(double))
{
    form->addRow(secondaryLabel(title), outlet(field, outletName, new QLineEdit));
    connect(field, &QLineEdit::editingFinished, this, [=, this, typed = field] {
        bool isNumber = false;
        const double number = typed->text().toDouble(&isNumber);
        if (isNumber && number >= least && number <= most)
            (values().*set)(number);
        reload(); // else the earlier value comes back
    });
}

void KXVelDebugWindow::reload()
{
    const KXVelDebugModel& model = values();
    enableLowResButton->setChecked(model.enableLowRes());
    showDevelopButton->setChecked(model.showDevelopFilters());
    for (const auto& [field, value] : {std::pair(retinaScale, model.lowresRetinaScale()),
             {nonRetinaScale, model.lowresNonRetinaScale()},
             {minSideLengthField, model.minSideLength()}, {maxSideLength, model.maxSideLength()}})
        field->setText(QString::number(value));
    const auto picture = currentDocument()->imageProcessor();
    const bool hasProfile = picture && picture->exifInfo()->lcpAvailable();
    lcpStatusLabel->setText(QString("LCP %1found").arg(hasProfile ? "" : "not "));
}
