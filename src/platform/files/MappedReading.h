#pragma once

// While it lives, this thread may read files that are mapped into the memory. A page that a damaged
// card doesn't give, or one that has gone, then holds zeros; without this it ends the program.
class MappedReading {
public:
    MappedReading();
    ~MappedReading();
    MappedReading(const MappedReading&) = delete;
};
