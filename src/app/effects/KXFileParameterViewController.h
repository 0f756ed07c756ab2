#pragma once

#include "controls/KXButton.h"
#include "effects/KXParamViewController.h"

class QLabel;
class QUrl;

// A file that an effect works with: a picture to lay over the photograph, or a lookup table.
class KXFileParameterViewController : public KXParamViewController {
public:
    QLabel* titleField = nullptr;
    KXButton *chooseButton = nullptr, *removeButton = nullptr;

protected:
    QWidget* makeView() override;
    void parameterDidChange() override;

private:
    void chooseFile();
    void chooseLookupTable();
    void setLookupTable(const QUrl& file); // says so when it holds none
    void setFile(const QString& path);
};
