#pragma once

#include <memory>

class KXOperation;

// For what an object wants done soon, on the main thread. Both are called there.
//
// Runs the operation in a later turn of the main loop, but a KXAsyncOperation on a worker. One of
// the same object and name that still waits is cancelled; without a name none is.
void performQueuedOperation(const void* object, std::shared_ptr<KXOperation> operation);

// All of this object. A menu calls it before it applies or takes back its preview, else a late one
// would stay in the picture.
void cancelQueuedOperations(const void* object);
