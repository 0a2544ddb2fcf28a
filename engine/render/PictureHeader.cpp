// Reads the size and the resolution of PNG and JPEG files without decoding their pixels. Incomplete files
// count as corrupt, because a download may have been interrupted.
#include <algorithm>
#include <cmath>
#include <optional>
#include <string_view>

#include "engine/render/PictureFile.h"

namespace engine {
namespace {

constexpr int maxEdge = 8192;  // pixels; larger pictures count as corrupt

// Reads a big-endian number of `length` bytes.
unsigned number(std::string_view bytes, size_t at, int length) {
    unsigned value = 0;
    for (int i = 0; i < length; ++i) value = value << 8 | static_cast<uint8_t>(bytes[at + size_t(i)]);
    return value;
}

// Pictures with two pixels per point are marked with 144 dpi, which some programs round to 143 or 145. All
// other resolutions are ignored.
float toPixelsPerPoint(long dotsPerInch) {
    const bool isDense = dotsPerInch >= 143 && dotsPerInch <= 145;
    return isDense ? 2 : 1;
}

PictureHeader makeHeader(unsigned width, unsigned height, float pixelsPerPoint) {
    if (!width || !height || width > maxEdge || height > maxEdge) return {};
    return {static_cast<int>(width), static_cast<int>(height), pixelsPerPoint};
}

// PNG files consist of chunks.
struct Chunk {
    std::string_view type, data;
};

// Removes the first chunk from the bytes and returns it. Returns nothing if the chunk is incomplete.
std::optional<Chunk> takeChunk(std::string_view& bytes) {
    constexpr size_t overhead = 12;  // a length and a type before the data, and a checksum of 4 bytes each
    if (bytes.size() < overhead) return std::nullopt;
    const size_t length = number(bytes, 0, 4);
    if (length > bytes.size() - overhead) return std::nullopt;
    const Chunk chunk{.type = bytes.substr(4, 4), .data = bytes.substr(8, length)};
    bytes.remove_prefix(overhead + length);
    return chunk;
}

PictureHeader readPng(std::string_view bytes) {
    constexpr size_t signatureLength = 8;
    constexpr char unitIsMetre = 1;
    constexpr double metresPerInch = 0.0254;
    unsigned width = 0, height = 0;
    float pixelsPerPoint = 1;
    bytes.remove_prefix(signatureLength);
    while (const auto chunk = takeChunk(bytes)) {
        const auto [type, data] = *chunk;
        if (type == "IHDR" && data.size() >= 8) {
            width = number(data, 0, 4);
            height = number(data, 4, 4);
        } else if (type == "pHYs" && data.size() >= 9 && data[8] == unitIsMetre) {
            const double dotsPerInch = number(data, 0, 4) * metresPerInch;
            pixelsPerPoint = toPixelsPerPoint(std::lround(dotsPerInch));
        } else if (type == "IEND") {
            return makeHeader(width, height, pixelsPerPoint);
        }
    }
    return {};  // the end of the file is missing
}

// A JFIF block starts with the name "JFIF" and a zero byte, the version (2 bytes), the unit (1), and the dots
// per unit in x direction (2) and in y direction (2).
constexpr size_t minJfifLength = 12;

float readJfifPixelsPerPoint(std::string_view block) {
    constexpr unsigned dotsPerInch = 1, dotsPerCentimetre = 2;
    constexpr double centimetresPerInch = 2.54;
    const unsigned unit = number(block, 7, 1), dots = number(block, 8, 2);
    if (unit == dotsPerInch) return toPixelsPerPoint(dots);
    if (unit == dotsPerCentimetre) return toPixelsPerPoint(std::lround(dots * centimetresPerInch));
    return 1;
}

// The markers 0xc0 to 0xcf start a frame (the pixels), except for three with other meanings.
bool isStartOfFrame(unsigned marker) {
    const bool isOther = marker == 0xc4 || marker == 0xc8 || marker == 0xcc;
    return marker >= 0xc0 && marker <= 0xcf && !isOther;
}

// Returns true if there is an end marker after this position. Earlier end markers belong to an embedded
// preview picture.
bool hasJpegEndAfter(size_t position, std::string_view bytes) {
    constexpr size_t longestTrailer = 4096;  // some programs add a few bytes after the end marker
    const size_t end = bytes.rfind("\xff\xd9");
    return end != std::string_view::npos && end >= position && end + longestTrailer >= bytes.size();
}

PictureHeader readJpeg(std::string_view bytes) {
    constexpr unsigned padding = 0xff, applicationData = 0xe0;
    // A frame starts with its marker (2 bytes), length (2), precision (1), height (2) and width (2).
    constexpr size_t frameHeaderLength = 9;
    float pixelsPerPoint = 1;
    for (size_t at = 2; at + frameHeaderLength < bytes.size();) {
        if (bytes[at] != '\xff') return {};
        const unsigned marker = number(bytes, at + 1, 1);
        if (marker == padding) {
            ++at;
            continue;
        }
        const size_t length = number(bytes, at + 2, 2);
        if (length < 2) return {};
        if (isStartOfFrame(marker)) {
            if (!hasJpegEndAfter(at, bytes)) return {};
            const unsigned height = number(bytes, at + 5, 2), width = number(bytes, at + 7, 2);
            return makeHeader(width, height, pixelsPerPoint);
        }
        const std::string_view block = bytes.substr(at + 4, length - 2);
        const bool isJfif =
            marker == applicationData && block.size() >= minJfifLength && block.starts_with("JFIF");
        if (isJfif) pixelsPerPoint = readJfifPixelsPerPoint(block);
        at += 2 + length;
    }
    return {};
}

}  // namespace

PictureHeader readPictureHeader(const std::string& bytes) {
    if (bytes.starts_with("\x89PNG\r\n\x1a\n")) return readPng(bytes);
    if (bytes.starts_with("\xff\xd8")) return readJpeg(bytes);
    return {};
}

}  // namespace engine
