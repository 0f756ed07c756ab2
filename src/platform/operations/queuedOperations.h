#pragma once

#include <memory>

class KXOperation;

// Does work that an object wants done soon. Called on the main thread.
//
// Runs the operation in a later turn of the main loop, but a KXAsyncOperation on a worker. One of
// the same object and name that still waits is cancelled; without a name none is.
void performQueuedOperation(const void* object, std::shared_ptr<KXOperation> operation);
