// Keeps the frames of all loaded sprite sheets by name. SheetFile.cpp reads the sheets.
#include "engine/render/FrameCache.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "engine/io/Files.h"
#include "engine/render/SheetFile.h"

namespace engine {

struct FrameCache::State {
    struct Sheet {
        std::string name;
        Frames frames;
    };
    std::vector<Sheet> sheets;
    // Several sheets can contain frames with the same name. They are listed in loading order, and the last
    // one is used. `sheets` owns the frames.
    std::unordered_map<std::string, std::vector<SpriteFrame*>> byName;

    // Parsed files stay cached after their sheets are removed. This cache is only cleared when one of the
    // game's files changes.
    std::unordered_map<std::string, std::shared_ptr<const SheetFile>> parsedFiles;
    int fileChanges = 0;  // the result of `Files::getChanges` when the files were parsed

    std::shared_ptr<const SheetFile> parse(const std::string& sheet) {
        if (fileChanges != Files::getChanges()) parsedFiles.clear();
        fileChanges = Files::getChanges();
        auto& known = parsedFiles[sheet];
        if (!known) known = SheetFile::parse(sheet);
        return known;
    }

    void add(Sheet sheet) {
        for (SpriteFrame* frame : sheet.frames) byName[frame->getName()].push_back(frame);
        sheets.push_back(std::move(sheet));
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
    static auto* cache = new FrameCache;  // never deleted, so that it outlives all static objects
    return cache;
}

void FrameCache::addSheet(const std::string& name, const std::string& picture) {
    const auto file = state->parse(name);
    removeSheet(name);  // its frames are outdated, even if the new file is missing or corrupt
    if (file) state->add({.name = name, .frames = file->createFrames(picture)});
}

void FrameCache::removeSheet(const std::string& name) {
    const auto sheet = std::ranges::find(state->sheets, name, &State::Sheet::name);  // names are unique
    if (sheet != state->sheets.end()) state->remove(static_cast<size_t>(sheet - state->sheets.begin()));
}

void FrameCache::removeUnused() {
    constexpr int ownReference = 1;  // held by the sheet
    for (size_t i = state->sheets.size(); i-- > 0;) {
        const bool isUsed = std::ranges::any_of(state->sheets[i].frames, [](const auto& frame) {
            return frame->getReferenceCount() > ownReference;
        });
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

// --- Frames and single pictures

SpriteFrame* findPicture(const std::string& name) {
    if (SpriteFrame* frame = FrameCache::getInstance()->frame(name)) return frame;
    Texture* texture = TextureCache::getInstance()->add(name);
    if (!texture) return nullptr;
    return autoreleased(new SpriteFrame(name, texture, Rect({}, texture->getSize())));
}

}  // namespace engine
