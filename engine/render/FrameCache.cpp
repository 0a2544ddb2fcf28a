#include "engine/render/FrameCache.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"

namespace engine {
namespace {

using Frames = std::vector<RefPtr<SpriteFrame>>;

// The content of a sheet file.
struct SheetFile {
    std::string name, picture;
    // In points. It is stored here because some image editors remove the resolution from the picture's
    // header. If it is 0, the header's value is used.
    Size pictureSize;
    std::vector<std::pair<std::string, Rect>> frames;
};

std::shared_ptr<const SheetFile> parseSheet(const std::string& name) {
    auto json = JsonFile::read(name, "sheet");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto file = std::make_shared<SheetFile>();
    file->name = name;
    file->picture = top.text("picture");
    file->pictureSize = top.size("size");
    JsonPart frames = top.part("frames");
    for (const std::string& frame : frames.names()) {
        const auto box = frames.numbers(frame, 4, 4);
        if (!box.empty()) file->frames.emplace_back(frame, Rect(box[0], box[1], box[2], box[3]));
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
    const bool isWantedFound = !wanted.empty() && Files::exists(wanted);
    return TextureCache::getInstance()->add(isWantedFound ? wanted
                                                          : Files::findNeighbour(file.name, file.picture));
}

// Returns what is left of the part if everything outside the picture is cut off.
Rect clampTo(Size picture, const Rect& part) {
    const float left = std::clamp(part.getMinX(), 0.0f, picture.width);
    const float top = std::clamp(part.getMinY(), 0.0f, picture.height);
    return {left, top, std::clamp(part.getMaxX(), left, picture.width) - left,
            std::clamp(part.getMaxY(), top, picture.height) - top};
}

Frames makeFrames(const SheetFile& file, const std::string& wantedPicture) {
    Texture* texture = findTexture(file, wantedPicture);
    Size pictureSize = file.pictureSize;
    if (texture && pictureSize.width <= 0) pictureSize = texture->getSize();
    Frames frames;
    frames.reserve(file.frames.size());
    for (const auto& [name, part] : file.frames) {
        const Rect shown = texture ? clampTo(pictureSize, part) : part;
        if (shown != part) Faults::report("frame beyond its picture", name, file.name);
        frames.push_back(owned(new SpriteFrame(name, texture, shown, pictureSize)));
    }
    return frames;
}

}  // namespace

SpriteFrame::SpriteFrame(std::string name, Texture* texture, Rect part, Size textureSize)
    : name(std::move(name)), texture(texture), part(part) {
    if (textureSize.width <= 0 || textureSize.height <= 0) return;
    area = {{part.getMinX() / textureSize.width, part.getMinY() / textureSize.height},
            {part.getMaxX() / textureSize.width, part.getMaxY() / textureSize.height}};
}

SpriteFrame::SpriteFrame(std::string name, Texture* texture, Rect part)
    : SpriteFrame(std::move(name), texture, part, texture ? texture->getSize() : Size()) {}

std::optional<Frames> readSheet(const std::string& sheet) {
    const auto file = parseSheet(sheet);
    if (!file) return std::nullopt;
    return makeFrames(*file, "");
}

// --- The cache

struct FrameCache::State {
    struct Sheet {
        std::string name;
        Frames frames;
    };
    std::vector<Sheet> sheets;
    // If several sheets contain the same name, the frame of the last loaded sheet is used. The others are
    // used again when that sheet is removed.
    std::unordered_map<std::string, std::vector<SpriteFrame*>> byName;

    // Parsed files stay here when their sheets are removed, until any file of the game changes.
    std::unordered_map<std::string, std::shared_ptr<const SheetFile>> parsedFiles;
    int fileChanges = 0;  // the result of `Files::getChanges` when the files were parsed

    std::shared_ptr<const SheetFile> parse(const std::string& sheet) {
        if (fileChanges != Files::getChanges()) parsedFiles.clear();
        fileChanges = Files::getChanges();
        auto& known = parsedFiles[sheet];
        if (!known) known = parseSheet(sheet);
        return known;
    }

    void remove(size_t index) {
        for (SpriteFrame* frame : sheets[index].frames) {
            auto entry = byName.find(frame->getName());
            std::erase(entry->second, frame);
            if (entry->second.empty()) byName.erase(entry);
        }
        sheets.erase(sheets.begin() + static_cast<std::ptrdiff_t>(index));
    }
};

FrameCache::FrameCache() : state(std::make_unique<State>()) {}

FrameCache* FrameCache::getInstance() {
    static auto* cache = new FrameCache;
    return cache;
}

void FrameCache::addSheet(const std::string& name, const std::string& picture) {
    const auto file = state->parse(name);
    removeSheet(name);
    if (!file) return;
    state->sheets.push_back({name, makeFrames(*file, picture)});
    for (SpriteFrame* frame : state->sheets.back().frames) state->byName[frame->getName()].push_back(frame);
}

void FrameCache::removeSheet(const std::string& name) {
    for (size_t i = state->sheets.size(); i-- > 0;) {
        if (state->sheets[i].name == name) state->remove(i);
    }
}

void FrameCache::removeUnused() {
    for (size_t i = state->sheets.size(); i-- > 0;) {
        const bool isUsed = std::ranges::any_of(
            state->sheets[i].frames, [](const auto& frame) { return frame->getReferenceCount() > 1; });
        if (!isUsed) state->remove(i);
    }
}

void FrameCache::clear() {
    state->byName.clear();
    state->sheets.clear();
}

SpriteFrame* FrameCache::frame(const std::string& name) const {
    auto entry = state->byName.find(name);
    return entry == state->byName.end() ? nullptr : entry->second.back();
}

SpriteFrame* findPicture(const std::string& name) {
    if (SpriteFrame* frame = FrameCache::getInstance()->frame(name)) return frame;
    Texture* texture = TextureCache::getInstance()->add(name);
    if (!texture) return nullptr;
    return autoreleased(new SpriteFrame(name, texture, Rect({}, texture->getSize())));
}

}  // namespace engine
