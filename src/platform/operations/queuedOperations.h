#pragma once

#include <memory>

class KXOperation;

// Work that an object wants done soon. Both functions are called on the main thread.
//
// Runs the operation in a later turn of the main loop, but a KXAsyncOperation on a worker. One of
// the same object and name that still waits is cancelled; without a name none is.
void performQueuedOperation(const void* object, std::shared_ptr<KXOperation> operation);

// Cancels all operations of this object. A menu does so before it applies or takes back its
// preview, else a late one would stay in the picture.
void cancelQueuedOperations(const void* object);
