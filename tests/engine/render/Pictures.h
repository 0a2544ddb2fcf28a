/*
 * Gives each test a temporary resource folder, lets it paint pictures into it, and steps the
 * director through frames. The resource roots, the fonts, both caches and the list of faults are
 * global, so Resources replaces or clears them when it is created and again when it is destroyed.
 * A test writes its files first, then loads them by name through the engine, and finally asks
 * whether a fault was reported. PictureTest resets the director and drains the pool before its
 * folder goes away, so scenes and sprites are released while the roots still point to their files.
 */
#pragma once

#include <SDL_image.h>
#include <gtest/gtest.h>
#include <zlib.h>

#include <filesystem>
#include <functional>
#include <string>

#include "TestFolder.h"
#include "engine/base/Faults.h"
#include "engine/base/Geometry.h"
#include "engine/draw/FontFace.h"
#include "engine/io/Files.h"
#include "engine/render/FrameCache.h"
#include "engine/scene/Director.h"

// A temporary folder for files that a test writes. While this object exists, that folder is the only resource
// root.
class Resources {
public:
    // The old roots are saved by the initializer, before the body replaces them. Fonts must be
    // forgotten too, or a face loaded from the old roots could be found under the same name.
    Resources() : roots(engine::Files::getResourceRoots()) {
        engine::Files::setResourceRoots({folder});
        engine::FontFace::forgetAll();
        fresh();
    }
    ~Resources() {
        // The folder object is destroyed only after this body, so by then the roots no longer
        // refer to it.
        engine::Files::setResourceRoots(roots);
        engine::FontFace::forgetAll();
        fresh();
    }

    // This also discards faults that nobody has checked yet, so a test has to look at them first.
    static void fresh() {
        engine::FrameCache::getInstance()->clear();
        engine::TextureCache::getInstance()->removeAll();
        engine::Faults::clear();
    }

    void write(const std::string& name, const std::string& bytes) const {
        files.write(name, bytes);
        // The engine has to learn about the new file before the test loads it by name.
        engine::Files::refresh();
    }
    std::string read(const std::string& name) const { return engine::Files::read(name); }

    // Adds all fonts of the game.
    void linkFonts() const {
        // Creating a link throws an exception if the name already exists, so the fonts can be
        // linked only once per folder. A missing system font is not noticed here, because a link
        // may point to nothing.
        const auto link = [this](const std::string& name, const std::string& systemFont) {
            std::filesystem::create_symlink("/usr/share/fonts/truetype/" + systemFont, folder + name);
        };
        link("msyh.ttf", "adf/RomandeADFStd-DemiBold.otf");
        link("letters.ttf", "dejavu/DejaVuSerif.ttf");
        link("fallback.ttf", "wqy/wqy-microhei.ttc");
        link("signs.ttf", "dejavu/DejaVuSans.ttf");
        link("emoji.ttf", "ancient-scripts/Symbola_hint.ttf");
        link("pictures.ttf", "noto/NotoColorEmoji.ttf");
    }

    using Paint = std::function<engine::Color4B(int x, int y)>;  // y is 0 in the top row
    static Paint plain(engine::Color4B color) {
        return [color](int, int) { return color; };
    }
    // The content is a PNG whatever the name says, so a test can give a file a misleading
    // extension.
    void png(const std::string& name, int width, int height, const Paint& paint = plain(anyColor)) const {
        save(name, width, height, paint,
             [](SDL_Surface* s, const char* file) { return IMG_SavePNG(s, file); });
    }
    // The high quality of 95 keeps plain colours close to what was painted. The opacity is lost,
    // because JPEG has none.
    void jpeg(const std::string& name, int width, int height, const Paint& paint = plain(anyColor)) const {
        save(name, width, height, paint,
             [](SDL_Surface* s, const char* file) { return IMG_SaveJPG(s, file, 95); });
    }

    // Sets the resolution in the file's header to 144 dpi, which means two pixels per point.
    void makeDense(const std::string& name) const {
        const std::string bytes = read(name);
        // A JPEG begins with the byte 0xff and a PNG with 0x89. The file must already exist as one
        // of the two.
        const bool isJpeg = bytes[0] == '\xff';
        write(name, isJpeg ? makeJpegDense(bytes) : makePngDense(bytes));
    }

    static bool reported(const std::string& kind, const std::string& name) {
        for (const auto& fault : engine::Faults::list()) {
            // The kind must match exactly, but the name may be part of a longer text, such as a
            // path.
            if (fault.kind == kind && fault.name.find(name) != std::string::npos) return true;
        }
        return false;
    }

    const TestFolder files;
    // This is made from the path of the folder object, which must therefore be declared first. The
    // slash at the end lets names be appended directly.
    const std::string folder = files.path.string() + "/";

private:
    static constexpr engine::Color4B anyColor{255, 0, 0, 255};

    static std::string makeJpegDense(std::string bytes) {
        bytes[13] = 1;  // the unit is dots per inch
        // Both densities have two bytes with the high one first, so 144 is stored as 0 and 144.
        // The fixed positions require that the file begins with a JFIF header.
        bytes[14] = bytes[16] = 0;
        bytes[15] = bytes[17] = static_cast<char>(144);
        return bytes;
    }

    // Inserts a chunk with the resolution. A chunk consists of its length, its content and a checksum.
    static std::string makePngDense(std::string bytes) {
        // The signature has 8 bytes. The header chunk has 4 for its length, 4 for its type, 13 for
        // its data and 4 for its checksum.
        constexpr size_t endOfFirstChunk = 33;
        // The length counts only the 9 bytes of data, not the 4 of the type. The sizes are passed
        // explicitly because the strings contain zero bytes.
        const std::string length("\0\0\0\x09", 4);
        const std::string content("pHYs\0\0\x16\x25\0\0\x16\x25\x01", 13);  // 0x1625 per metre (144 dpi)
        // The checksum covers the type and the data, but not the length.
        const uLong sum =
            crc32(0, reinterpret_cast<const Bytef*>(content.data()), static_cast<uInt>(content.size()));
        std::string checksum;
        // PNG stores numbers with the highest byte first.
        for (const int shift : {24, 16, 8, 0}) checksum += static_cast<char>(sum >> shift);
        return bytes.insert(endOfFirstChunk, length + content + checksum);
    }

    template <class Saver>
    void save(const std::string& name, int width, int height, const Paint& paint, Saver saver) const {
        SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                engine::Color4B c = paint(x, y);
                // A row may be longer than its pixels, so its start is found with the pitch. The
                // format guarantees the byte order red, green, blue, opacity on every platform.
                uint8_t* pixel = static_cast<uint8_t*>(surface->pixels) + y * surface->pitch + x * 4;
                pixel[0] = c.r, pixel[1] = c.g, pixel[2] = c.b, pixel[3] = c.a;
            }
        }
        saver(surface, (folder + name).c_str());
        SDL_FreeSurface(surface);
        engine::Files::refresh();
    }

    std::vector<std::string> roots;
};

// A test with its own picture files and, if it needs one, a running scene.
struct PictureTest : testing::Test {
    ~PictureTest() override {
        engine::Director::getInstance()->reset();
        engine::AutoreleasePool::drain();
    }
    static void frames(int count) {
        for (int i = 0; i < count; ++i) engine::Director::getInstance()->step(1.0f / 60);
    }
    Resources files;
};
