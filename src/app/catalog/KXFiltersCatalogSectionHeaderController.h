#pragma once

#include "controllers/KXBundleViewController.h"

// Names a group of filters in the catalog. All but the first stand below a line.
class KXFiltersCatalogSectionHeaderController : public KXBundleViewController {
public:
    KXFiltersCatalogSectionHeaderController(const QString& name, bool delimiterExists);

protected:
    QWidget* makeView() override;

private:
    const QString m_name;
    const bool m_delimiterExists;
};
