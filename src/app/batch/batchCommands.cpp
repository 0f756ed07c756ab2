#include "commands/commands.h"

static const bool registered = registerCommands({
    {COMMAND(KXUIIdBatch), .title = "Batch Processing...", .keys = {control('b')}},
});
