#pragma once

#include "controls/KXButton.h"
#include "editors/EffectFile.h"
#include "editors/KXCustomEffectViewController.h"

class KXSSpinner;

// The editor of the texture that lies over the photograph: which picture it is, how it is turned
// and how strong it shows.
class KXTextureEffectViewController : public KXCustomEffectViewController {
public:
    KXButton *chooseTextureButton = nullptr, *removeButton = nullptr;
    KXButton *keepAspectRatioButton = nullptr, *flipHButton = nullptr, *flipVButton = nullptr;
    KXAbstractBackgroundView* textureView = nullptr;
    KXSSpinner* progress = nullptr; // while the texture is read

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    QWidget* makeView() override;
    void updateUI() override;

private:
    void addSwitch(QLayout* row, KXButton*& button, const char* name, const char* picture,
        const char* toolTip, const char* parameter);
    void onChooseTexture();
    std::shared_ptr<KXEffectParameter> parameter(
        const char* identifier) const; // null without effect

    void updateTextureImage();
    void showTexture();

    std::vector<std::pair<KXButton*, const char*>> m_switches;
    EffectFile m_file;
    QString m_shownFile; // of the preview, or the one that is being read for it
    QImage m_preview; // unflipped; null until it is read
};
