#include "classes/classes.h"
#include "document/KXAppStateService.h"

// Lyrafen shows its filters in a panel of their own and has no catalog to open.
class KXLyrAppStateService : public KXAppStateService {
public:
    void setFilterCatalogVisible(bool) override { }
};

static const bool registered = registerClass<KXLyrAppStateService, KXAppStateService>();
