#include "engine/render/FrameCache.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"

namespace engine {
namespace {

// The content of a sheet file.
struct SheetFile {
    std::string name, picture;
    Size textureSize;  // in points; 0 if the file does not contain it
    std::vector<std::pair<std::string, Rect>> frames;
};

std::shared_ptr<const SheetFile> parseSheet(const std::string& plist) {
    auto json = JsonFile::read(plist, "sheet");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto file = std::make_shared<SheetFile>();
    file->name = plist;
    file->picture = top.text("picture");
    if (auto size = top.numbers("size", 2, 2); !size.empty()) file->textureSize = {size[0], size[1]};
    JsonPart frames = top.part("frames");
    for (auto& name : frames.names()) {
        auto box = frames.numbers(name, 4, 4);
        if (!box.empty()) file->frames.emplace_back(name, Rect(box[0], box[1], box[2], box[3]));
    }
    if (file->picture.empty()) {
        json->report("wrong member", "picture");  // the only member that a sheet must have
        return nullptr;
    }
    return file;
}

// Uses the picture that the caller wants, if it exists. Otherwise, looks for the picture that the sheet
// names, first in the sheet's folder, then in the search paths.
Texture* findTexture(const SheetFile& file, const std::string& wanted) {
    if (!wanted.empty() && Files::exists(wanted)) return TextureCache::getInstance()->add(wanted);
    const std::string sheet = Files::fullPath(file.name);
    const std::string inSameFolder = sheet.substr(0, sheet.rfind('/') + 1) + file.picture;
    return TextureCache::getInstance()->add(Files::exists(inSameFolder) ? inSameFolder : file.picture);
}

// Returns what is left of the part if everything outside the texture is cut off.
Rect clampTo(Size texture, const Rect& part) {
    const float left = std::clamp(part.getMinX(), 0.0f, texture.width);
    const float top = std::clamp(part.getMinY(), 0.0f, texture.height);
    return {left, top, std::clamp(part.getMaxX(), left, texture.width) - left,
            std::clamp(part.getMaxY(), top, texture.height) - top};
}

std::vector<RefPtr<SpriteFrame>> makeFrames(const SheetFile& file, const std::string& picture) {
    std::vector<RefPtr<SpriteFrame>> frames;
    frames.reserve(file.frames.size());
    Texture* texture = findTexture(file, picture);
    const Size textureSize = file.textureSize.width > 0 || !texture ? file.textureSize : texture->getSize();
    for (const auto& [name, part] : file.frames) {
        const Rect shown = texture ? clampTo(textureSize, part) : part;
        if (shown != part) Faults::report("frame beyond its picture", name, file.name);
        frames.push_back(owned(new SpriteFrame(name, texture, shown, textureSize)));
    }
    return frames;
}

}  // namespace

SpriteFrame::SpriteFrame(std::string name, Texture* texture, Rect part, Size textureSize)
    : name(std::move(name)), texture(texture), part(part) {
    if (!texture) return;
    if (textureSize.width <= 0 || textureSize.height <= 0) textureSize = texture->getSize();
    upperLeft = {part.getMinX() / textureSize.width, part.getMinY() / textureSize.height};
    lowerRight = {part.getMaxX() / textureSize.width, part.getMaxY() / textureSize.height};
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
    // If several sheets contain the same name, the frame of the last loaded sheet is used. The others are
    // used again when that sheet is removed.
    std::unordered_map<std::string, std::vector<SpriteFrame*>> byName;

    // Parsed files stay here when their sheets are removed, until any file of the game changes.
    std::unordered_map<std::string, std::shared_ptr<const SheetFile>> parsedFiles;
    int fileChanges = 0;  // the number of changes when the files were parsed

    std::shared_ptr<const SheetFile> parse(const std::string& plist) {
        if (fileChanges != Files::getChanges()) parsedFiles.clear();
        fileChanges = Files::getChanges();
        auto& known = parsedFiles[plist];
        if (!known) known = parseSheet(plist);
        return known;
    }

    void remove(size_t sheet) {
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
    auto file = sheets->parse(plist);
    removeSheet(plist);
    if (!file) return;
    sheets->loaded.push_back({plist, makeFrames(*file, picture)});
    const auto& sheet = sheets->loaded.back();
    for (SpriteFrame* frame : sheet.frames) sheets->byName[frame->getName()].push_back(frame);
}

void FrameCache::removeSheet(const std::string& plist) {
    for (size_t i = sheets->loaded.size(); i-- > 0;) {
        if (sheets->loaded[i].plist == plist) sheets->remove(i);
    }
}

void FrameCache::removeUnused() {
    for (size_t i = sheets->loaded.size(); i-- > 0;) {
        const auto& frames = sheets->loaded[i].frames;
        bool used = std::any_of(frames.begin(), frames.end(),
                                [](const auto& frame) { return frame->getReferenceCount() > 1; });
        if (!used) sheets->remove(i);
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

SpriteFrame* findPicture(const std::string& name) {
    if (SpriteFrame* frame = FrameCache::getInstance()->frame(name)) return frame;
    Texture* texture = TextureCache::getInstance()->add(name);
    if (!texture) return nullptr;
    return handOut(new SpriteFrame(name, texture, Rect({}, texture->getSize())));
}

}  // namespace engine
