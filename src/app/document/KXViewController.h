#pragma once

#include "controllers/KXMainModelViewController.h"
#include "document/KXContentProtocol.h"
#include "document/KXDocument.h"

// A panel of the window that shows one document, and another one after a switch.
class KXViewController : public KXMainModelViewController<KXDocument>, public KXContentProtocol {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override
    {
        KXMainModelViewController::setMainModel(std::move(model));
    }
};
