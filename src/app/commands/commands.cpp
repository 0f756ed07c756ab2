#include "commands/commands.h"

#include "document/KXDocument.h"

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

// ---- conditions and modes

bool always(KXDocument&, const QVariant&) { return true; }

Reaction chooseTool(quint64 mode)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->transitStartWithRelease(mode);
    };
}

std::function<bool(KXDocument&)> isMode(quint64 mode)
{
    return [=](KXDocument& document) { return document.appState()->currentMode() == mode; };
}
