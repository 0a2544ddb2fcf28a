#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// The header of a PNG or JPEG file. The format is recognised by the content, not by the file's name.
struct PictureHeader {
    int width = 0, height = 0;  // pixels; 0 if the file is not a picture, incomplete or much too large
    float pixelsPerPoint = 1;   // 2 if the header gives a resolution of 144 dpi

    explicit operator bool() const { return width > 0; }
};

struct Picture {
    int width = 0, height = 0;
    // 4 bytes each (RGBA), starting with the top row; empty if the file is corrupt
    std::vector<uint8_t> pixels;

    uint8_t* at(int x, int y) { return &pixels[indexOf(x, y)]; }
    const uint8_t* at(int x, int y) const { return &pixels[indexOf(x, y)]; }

private:
    size_t indexOf(int x, int y) const { return (size_t(y) * size_t(width) + size_t(x)) * 4; }
};

PictureHeader readPictureHeader(const std::string& bytes);
Picture decodePicture(const std::string& bytes);

// Returns the picture at half its size. The colours of transparent pixels do not affect their neighbours.
Picture halved(const Picture&);

// Decodes a picture file on another thread.
class PictureJob {
public:
    // Mipmaps are smaller copies of a picture, each half as large as the one before.
    enum Mipmaps { WithMipmaps, WithoutMipmaps };

    PictureJob(const std::string& path, long pixelCount, Mipmaps);
    ~PictureJob();  // cancels the job if it has not started

    // False if too many decoded pictures are waiting to be drawn. Starting another job would then use too
    // much memory.
    static bool hasRoom() { return waitingPixels < 24'000'000; }

    // Waits for the result: the picture, followed by its mipmaps. If the file is corrupt, the picture has no
    // pixels.
    std::vector<Picture> take();

private:
    struct State;
    std::shared_ptr<State> state;
    const long pixelCount;
    static inline long waitingPixels = 0;  // sum over all existing jobs; main thread only
};

}  // namespace engine
