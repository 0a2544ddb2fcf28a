#include "engine/render/FrameCache.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"

namespace engine {
namespace {

// A sheet as its file tells it.
struct SheetFile {
    std::string name, picture;
    Size size;  // of the picture in points; 0 when the file does not tell
    std::vector<std::pair<std::string, Rect>> frames;
};

std::shared_ptr<const SheetFile> parseSheet(const std::string& plist) {
    auto json = JsonFile::read(plist, "sheet");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto file = std::make_shared<SheetFile>();
    file->name = plist;
    file->picture = top.text("picture");
    if (auto size = top.numbers("size", 2, 2); !size.empty()) file->size = {size[0], size[1]};
    JsonPart frames = top.part("frames");
    for (auto& name : frames.names()) {
        auto box = frames.numbers(name, 4, 4);
        if (!box.empty()) file->frames.emplace_back(name, Rect(box[0], box[1], box[2], box[3]));
    }
    if (file->picture.empty()) {
        json->report("wrong member", "picture");  // the one thing that a sheet must have
        return nullptr;
    }
    return file;
}

// The picture that the caller names, else the one beside the sheet, else the one of the search paths.
Texture* findTexture(const SheetFile& file, const std::string& wanted) {
    if (!wanted.empty() && Files::exists(wanted)) return TextureCache::getInstance()->add(wanted);
    std::string sheet = Files::fullPath(file.name);
    std::string beside = sheet.substr(0, sheet.rfind('/') + 1) + file.picture;
    return TextureCache::getInstance()->add(Files::exists(beside) ? beside : file.picture);
}

Rect cutTo(Size picture, const Rect& part) {
    float left = std::clamp(part.getMinX(), 0.0f, picture.width);
    float top = std::clamp(part.getMinY(), 0.0f, picture.height);
    return {left, top, std::clamp(part.getMaxX(), left, picture.width) - left,
            std::clamp(part.getMaxY(), top, picture.height) - top};
}

std::vector<RefPtr<SpriteFrame>> makeFrames(const SheetFile& file, const std::string& picture) {
    std::vector<RefPtr<SpriteFrame>> frames;
    frames.reserve(file.frames.size());
    Texture* texture = findTexture(file, picture);
    const Size whole = file.size.width > 0 || !texture ? file.size : texture->getSize();
    for (const auto& [name, part] : file.frames) {
        Rect shown = texture ? cutTo(whole, part) : part;
        if (shown != part) Faults::report("frame beyond its picture", name, file.name);
        auto* frame = new SpriteFrame(name, texture, shown, whole);
        frames.emplace_back(frame);
        frame->release();
    }
    return frames;
}

}  // namespace

SpriteFrame::SpriteFrame(std::string name, Texture* texture, Rect part, Size whole)
    : name(std::move(name)), texture(texture), part(part) {
    if (!texture) return;
    if (whole.width <= 0 || whole.height <= 0) whole = texture->getSize();
    upperLeft = {part.getMinX() / whole.width, part.getMinY() / whole.height};
    lowerRight = {part.getMaxX() / whole.width, part.getMaxY() / whole.height};
}

std::unique_ptr<std::vector<RefPtr<SpriteFrame>>> readSheet(const std::string& plist,
                                                            const std::string& picture) {
    auto file = parseSheet(plist);
    if (!file) return nullptr;
    return std::make_unique<std::vector<RefPtr<SpriteFrame>>>(makeFrames(*file, picture));
}

struct FrameCache::Sheets {
    struct Loaded {
        std::string plist;
        std::vector<RefPtr<SpriteFrame>> frames;
    };
    std::vector<Loaded> loaded;
    // Of equal names in several sheets the last one counts, and the others come back when it goes.
    std::unordered_map<std::string, std::vector<SpriteFrame*>> byName;

    std::unordered_map<std::string, std::shared_ptr<const SheetFile>> parsed;
    int parsedSince = 0;  // the files' changes then

    std::shared_ptr<const SheetFile> file(const std::string& plist) {
        if (std::exchange(parsedSince, Files::getChanges()) != Files::getChanges()) parsed.clear();
        auto& known = parsed[plist];
        if (!known) known = parseSheet(plist);
        return known;
    }

    void takeOut(size_t sheet) {
        for (SpriteFrame* frame : loaded[sheet].frames) {
            auto entry = byName.find(frame->getName());
            std::erase(entry->second, frame);
            if (entry->second.empty()) byName.erase(entry);
        }
        loaded.erase(loaded.begin() + static_cast<std::ptrdiff_t>(sheet));
    }
};

FrameCache::FrameCache() : sheets(std::make_unique<Sheets>()) {}

FrameCache* FrameCache::getInstance() {
    static auto* cache = new FrameCache;
    return cache;
}

void FrameCache::addSheet(const std::string& plist, const std::string& picture) {
    auto file = sheets->file(plist);
    removeSheet(plist);
    if (!file) return;
    sheets->loaded.push_back({plist, makeFrames(*file, picture)});
    const auto& sheet = sheets->loaded.back();
    for (SpriteFrame* frame : sheet.frames) sheets->byName[frame->getName()].push_back(frame);
}

void FrameCache::removeSheet(const std::string& plist) {
    for (size_t i = sheets->loaded.size(); i-- > 0;) {
        if (sheets->loaded[i].plist == plist) sheets->takeOut(i);
    }
}

void FrameCache::removeUnused() {
    for (size_t i = sheets->loaded.size(); i-- > 0;) {
        const auto& frames = sheets->loaded[i].frames;
        bool used = std::any_of(frames.begin(), frames.end(),
                                [](const auto& frame) { return frame->getReferenceCount() > 1; });
        if (!used) sheets->takeOut(i);
    }
}

void FrameCache::clear() {
    sheets->byName.clear();
    sheets->loaded.clear();
}

SpriteFrame* FrameCache::frame(const std::string& name) const {
    auto entry = sheets->byName.find(name);
    return entry == sheets->byName.end() ? nullptr : entry->second.back();
}

SpriteFrame* findPicture(const std::string& name, bool report) {
    if (SpriteFrame* frame = FrameCache::getInstance()->frame(name)) return frame;
    if (!report && !Files::exists(name)) return nullptr;
    Texture* texture = TextureCache::getInstance()->add(name);
    if (!texture) return nullptr;
    return handOut(new SpriteFrame(name, texture, Rect({}, texture->getSize())));
}

}  // namespace engine
