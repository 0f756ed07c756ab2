#pragma once

// Names of notifications that several rooms post or observe. Others stand beside who posts them.

// The canvas asks the current tool for its cursor again.
inline constexpr char KXCursorDidChangeNotification[] = "KXCursorDidChangeNotification";

// The Alt key went down or up, whatever has the focus; the key tells which, as a bool.
inline constexpr char KXOptionKeyDidChangeStateNotification[]
    = "KXOptionKeyDidChangeStateNotification";
inline constexpr char KXOptionKeyDidChangeStateKey[] = "KXOptionKeyDidChangeStateKey";

// The desktop session ends, and the program with it. Posted without an object.
inline constexpr char kKXApplicationWillTerminateNotification[]
    = "kKXApplicationWillTerminateNotification";
