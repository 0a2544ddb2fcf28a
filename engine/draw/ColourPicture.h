#pragma once

#include <cstdint>
#include <vector>

namespace engine {

// Pixels of blue, green, red and alpha, by which the colours are multiplied already.
struct ColourPicture {
    const uint8_t* bytes;
    int pitch, width, height;
};

// The picture in another size and one colour, as an artist draws it in lines: they stand where it is darker
// than what surrounds them. Gives the strength of each pixel.
std::vector<uint8_t> drawnInLines(const ColourPicture& picture, int width, int height);

}  // namespace engine
