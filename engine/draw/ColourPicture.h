#pragma once

#include <cstdint>
#include <vector>

namespace engine {

// A picture with 4 bytes per pixel: blue, green, red and alpha. The colours are already multiplied by alpha.
struct ColourPicture {
    const uint8_t* bytes;
    int bytesPerRow, width, height;
};

// Scales the picture and turns it into a line drawing, so that emoji can have the colour of the surrounding
// text. There is a line wherever the picture is darker than its surroundings. Returns the opacity of each
// pixel.
std::vector<uint8_t> drawnInLines(const ColourPicture& picture, int width, int height);

}  // namespace engine
