#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// What a picture file says about itself before it is decoded. It is known by its content, PNG or JPEG,
// whatever its name ends with.
struct PictureHeader {
    int width = 0, height = 0;  // pixels; 0 for what is no picture, is cut off or far too large
    float pixelsPerPoint = 1;   // 2 when the file says 144 dots an inch

    explicit operator bool() const { return width > 0; }
};

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // 4 bytes each, red first, upper row first; none when it is broken
};

PictureHeader readPictureHeader(const std::string& bytes);
Picture decodePicture(const std::string& bytes);

// The picture at half the size, as a sharp eye would see it from afar: what is transparent lends no colour.
Picture halved(const Picture&);

// A picture file that is decoded on another thread while the game goes on, with its smaller copies if wanted.
class PictureJob {
public:
    PictureJob(const std::string& path, long pixels, bool withSmaller);
    ~PictureJob();  // drops what has not begun

    // Whether there is memory for more pictures that nobody has drawn yet.
    static bool hasRoom() { return waiting < 24'000'000; }

    std::vector<Picture> take();  // waits for it; the largest first, without pixels when the file is broken

private:
    struct State;
    std::shared_ptr<State> state;
    const long pixels;
    static inline long waiting = 0;  // pixels of all jobs
};

}  // namespace engine
