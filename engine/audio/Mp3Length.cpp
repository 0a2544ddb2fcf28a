#include "engine/audio/Mp3Length.h"

#include <array>
#include <cstdint>

namespace engine {
namespace {

struct Frame {
    size_t bytes = 0;
    float seconds = 0;
};

// Reads the four bytes that begin a frame of layer III; no bytes: there is none.
Frame readFrame(std::string_view bytes) {
    static constexpr std::array<int, 16> kbitsVersion1{0,   32,  40,  48,  56,  64,  80,  96,
                                                       112, 128, 160, 192, 224, 256, 320, 0};
    static constexpr std::array<int, 16> kbitsVersion2{0,  8,  16, 24,  32,  40,  48,  56,
                                                       64, 80, 96, 112, 128, 144, 160, 0};
    static constexpr std::array<int, 4> rates{44100, 48000, 32000, 0};

    if (bytes.size() < 4) return {};
    auto byte = [&](size_t i) { return static_cast<uint8_t>(bytes[i]); };
    int version = (byte(1) >> 3) & 3;  // 3: version 1, 2: version 2, 0: version 2.5
    bool isFrame = byte(0) == 0xFF && (byte(1) & 0xE6) == 0xE2 && version != 1;
    int rate = rates[(byte(2) >> 2) & 3];
    int kbits = (version == 3 ? kbitsVersion1 : kbitsVersion2)[byte(2) >> 4];
    if (!isFrame || rate == 0 || kbits == 0) return {};
    if (version != 3) rate /= version == 2 ? 2 : 4;
    int samples = version == 3 ? 1152 : 576;
    size_t padding = (byte(2) >> 1) & 1;
    return {static_cast<size_t>(samples / 8 * kbits * 1000 / rate) + padding,
            static_cast<float>(samples) / static_cast<float>(rate)};
}

// A tag before the sound tells its own size, seven bits a byte.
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
        Frame frame = readFrame(bytes.substr(at));
        seconds += frame.seconds;
        at += frame.bytes ? frame.bytes : 1;
    }
    return seconds;
}

}  // namespace engine
