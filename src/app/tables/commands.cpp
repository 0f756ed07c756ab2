#include "tables/commands.h"

static std::vector<Command>& registeredCommands()
{
    static std::vector<Command> commands{{COMMAND(KXUIIdNotFound)}};
    return commands;
}

bool registerCommands(std::vector<Command> commands)
{
    std::ranges::move(commands, std::back_inserter(registeredCommands()));
    return true;
}

const std::vector<Command>& commands() { return registeredCommands(); }

const Command& commandWithMark(qint64 mark)
{
    const auto found = std::ranges::find(commands(), mark, &Command::mark);
    return found == commands().end() ? commands().front() : *found;
}

static Executor& registeredExecutor()
{
    static Executor executor;
    return executor;
}

bool registerExecutor(Executor executor)
{
    registeredExecutor() = std::move(executor);
    return true;
}

void executeCommand(KXDocument& document, qint64 mark) { registeredExecutor()(document, mark); }

// ---- keys

KXUnicodeValues key(char16_t character) { return {character, 0}; }

KXUnicodeValues shift(char16_t character) { return {character, KXUnicodeValues::Shift}; }

KXUnicodeValues control(char16_t character) { return {character, KXUnicodeValues::Control}; }

KXUnicodeValues controlShift(char16_t character)
{
    return {character, KXUnicodeValues::Control | KXUnicodeValues::Shift};
}

KXUnicodeValues functionKey(int number)
{
    return {char16_t(firstFunctionKey + number - 1), KXUnicodeValues::Function};
}

bool always(KXDocument&, const QVariant&) { return true; }
