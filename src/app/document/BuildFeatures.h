#pragma once

// What a program offers beside the editing of one picture. Another one than the editor says in
// main() what it leaves out.
struct BuildFeatures {
    bool files = true; // opens, exports and shares pictures, also many at once
    bool plugins = true; // filters of other makers
    bool imageFullScreen = true; // the whole screen for the picture alone
    bool keyToInvertMasks = true;

    static BuildFeatures& shared()
    {
        static BuildFeatures features;
        return features;
    }
};
