#pragma once

// What the user chose for kept documents, in the defaults.
inline constexpr char saveHistoryKey[] = "KXSaveHistoryToDocument"; // all steps
inline constexpr char deleteOrigResourcesKey[] = "KXdeleteOrigResources"; // without photographs
inline constexpr char winCompatibleKey[] = "KXWinCompatibleDocumentKey"; // one file, no folder
