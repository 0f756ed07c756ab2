#pragma once

// The run behind a batch window.
class KXBatchProcessingController {
public:
    virtual ~KXBatchProcessingController() = default;
    virtual void cancelProcessing() = 0; // the run ends soon, with what is finished
};
