#pragma once

#include "editors/KXParamViewController.h"

class QVBoxLayout;

// The editors of some parameters below each other.
class ParameterColumn : public QWidget {
public:
    explicit ParameterColumn(QWidget* parent = nullptr);

    // Keeps the editors when only the values are others.
    void showParameters(
        const KXEffectParameters& parameters, const std::shared_ptr<KXDocument>& mainModel);
    void leaveParameters(); // the editors wait for others of the kind

private:
    std::vector<std::shared_ptr<KXParamViewController>> m_controllers;
};
