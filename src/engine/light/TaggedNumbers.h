#pragma once

#include <QByteArray>

#include <map>
#include <optional>
#include <vector>

// The numbers of a file that is built like TIFF, by their tags. Nothing in the file is trusted.
class TaggedNumbers {
public:
    // None when the bytes are no such file or name places outside of it.
    static std::optional<TaggedNumbers> read(const QByteArray& bytes);

    const std::vector<float>& operator[](int tag) const; // empty when missing

private:
    std::map<int, std::vector<float>> m_numbers;
};
