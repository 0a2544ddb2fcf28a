// Calculates the duration of an MP3 file. The file consists of frames, and the header of each frame tells how
// long it is.
#include "engine/audio/Mp3Length.h"

#include <array>
#include <cstdint>

namespace engine {
namespace {

struct Frame {
    size_t bytes = 0;
    float seconds = 0;
};

enum Version { Mpeg2_5 = 0, Reserved = 1, Mpeg2 = 2, Mpeg1 = 3 };

// Reads the header of an MP3 frame. If there is no valid header, the frame has 0 bytes.
Frame readFrame(std::string_view bytes) {
    static constexpr std::array<int, 16> kbitsMpeg1{0,   32,  40,  48,  56,  64,  80,  96,
                                                    112, 128, 160, 192, 224, 256, 320, 0};
    static constexpr std::array<int, 16> kbitsMpeg2{0,  8,  16, 24,  32,  40,  48,  56,
                                                    64, 80, 96, 112, 128, 144, 160, 0};
    static constexpr std::array<int, 4> ratesMpeg1{44100, 48000, 32000, 0};

    if (bytes.size() < 4) return {};
    auto byte = [&](size_t i) { return static_cast<uint8_t>(bytes[i]); };
    // The first two bytes: eleven bits that are 1, the version (2 bits), the layer (2) and a flag (1)
    const bool isHeader = byte(0) == 0xFF && (byte(1) & 0xE0) == 0xE0;
    const int version = (byte(1) >> 3) & 3, layer = (byte(1) >> 1) & 3;
    constexpr int layer3 = 1;  // layers are numbered backwards
    if (!isHeader || version == Reserved || layer != layer3) return {};
    // The third byte: the bit rate (4 bits), the sampling rate (2), the padding (1) and a flag (1)
    const int kbits = (version == Mpeg1 ? kbitsMpeg1 : kbitsMpeg2)[byte(2) >> 4];
    int samplesPerSecond = ratesMpeg1[(byte(2) >> 2) & 3];
    const size_t padding = (byte(2) >> 1) & 1;
    if (samplesPerSecond == 0 || kbits == 0) return {};
    if (version == Mpeg2) samplesPerSecond /= 2;
    if (version == Mpeg2_5) samplesPerSecond /= 4;
    const int samples = version == Mpeg1 ? 1152 : 576;
    const int bytesPerSecond = kbits * 1000 / 8;
    const int bytesWithoutPadding = samples * bytesPerSecond / samplesPerSecond;
    return {.bytes = static_cast<size_t>(bytesWithoutPadding) + padding,
            .seconds = static_cast<float>(samples) / static_cast<float>(samplesPerSecond)};
}

// Returns the length of the ID3 tag at the start of the file. The tag stores its length in 4 bytes, with 7
// bits in each.
size_t tagLength(std::string_view bytes) {
    if (bytes.size() < 10 || !bytes.starts_with("ID3")) return 0;
    size_t length = 0;
    for (size_t i = 6; i < 10; ++i) length = length << 7 | (static_cast<uint8_t>(bytes[i]) & 0x7F);
    return length + 10;
}

}  // namespace

float mp3Length(std::string_view bytes) {
    float seconds = 0;
    size_t at = tagLength(bytes);
    while (at < bytes.size()) {
        const Frame frame = readFrame(bytes.substr(at));
        seconds += frame.seconds;
        const bool hasHeader = frame.bytes > 0;
        at += hasHeader ? frame.bytes : 1;  // if there is no header here, looks for the next one
    }
    return seconds;
}

}  // namespace engine
