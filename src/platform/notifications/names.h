#pragma once

#include "notifications/Notice.h"

// Names of notifications that several rooms post or observe. Others stand beside who posts them.

// The canvas asks the current tool for its cursor again.
inline constexpr char KXCursorDidChangeNotification[] = "KXCursorDidChangeNotification";

// Alt or Ctrl went down (true), or both are up, whatever has the focus.
inline constexpr Notice<bool> KXOptionKeyDidChangeStateNotification{
    "KXOptionKeyDidChangeStateNotification"};

// The desktop session ends, and the program with it. Posted without an object.
inline constexpr char kKXApplicationWillTerminateNotification[]
    = "kKXApplicationWillTerminateNotification";
