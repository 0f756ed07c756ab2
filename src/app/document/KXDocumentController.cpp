#include "document/KXDocumentController.h"

static KXDocumentController* shared = nullptr;

KXDocumentController::KXDocumentController() { shared = this; }

KXDocumentController::~KXDocumentController() { shared = nullptr; }

KXDocumentController* KXDocumentController::sharedDocumentController() { return shared; }
