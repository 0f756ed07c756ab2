#pragma once

#include <memory>

class KXDocument;

// What shows one document, and another one after a switch.
class KXContentProtocol {
public:
    virtual ~KXContentProtocol() = default;
    virtual void setMainModel(std::shared_ptr<KXDocument> model) = 0;
};
