// Unpacks the app's archive into the writable folder. Also reads the name of the app store from
// "channel.xml".
#include "Updater/FileTools.h"

#include <sys/stat.h>
#include <tinyxml2.h>

#include <algorithm>
#include <cerrno>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "Platform/PlatformTools.h"
#include "Updater/InstalledResources.h"
#include "Updater/NewFile.h"
#include "Updater/Receiver.h"
#include "engine/base/Errand.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/scene/Director.h"

namespace {

// The archive contains the files one after the other, with a few unused bytes before the first file and
// between the files. Their names and sizes are in the index. The offsets in the index may be wrong, so
// `findFiles` calculates them from the sizes.
constexpr const char* archiveName = "yy.yy";
constexpr const char* archiveIndex = "aa.xml";
constexpr size_t bytesBeforeFirst = 12, bytesBetween = 13;

struct PackedFile {
    const FileEntity* entry;
    size_t start;  // in the archive
};

// Finds the files in the archive. If the archive is truncated, the missing files at its end are skipped.
std::vector<PackedFile> findFiles(const std::vector<FileEntity>& entries, size_t archiveSize) {
    std::vector<PackedFile> found;
    size_t position = bytesBeforeFirst;
    for (const FileEntity& entry : entries) {
        if (entry.size < 0 || position + static_cast<size_t>(entry.size) > archiveSize) {
            log("the archive ends before %s", entry.filepath.c_str());
            break;
        }
        found.push_back({&entry, position});
        position += static_cast<size_t>(entry.size) + bytesBetween;
    }
    return found;
}

bool isTextFile(const PackedFile& file) {
    return file.entry->filepath.ends_with(".xml");
}

bool unpackFile(const FileEntity& entry, const char* bytes) {
    const std::string root = Files::getWritablePath();
    if (!createFoldersFor(root, entry.filepath)) return false;
    NewFile file(root + entry.filepath);
    if (file.write(bytes, static_cast<size_t>(entry.size)) && file.finish()) return true;
    log("can not write %s", entry.filepath.c_str());
    return false;
}

// The search paths contain these folders, even if the archive has no files for them.
void createFolders() {
    for (const char* folder : {"Music", "card", "cha", "CardBigIcon", "CardSmallIcon", "CardHeadIcon",
                               "CsbUpdate", "CityBackground", "ItemIcon", "SpineAnime", "localImage"}) {
        FileTools::createDirectory((Files::getWritablePath() + folder).c_str());
    }
}

struct Outcome {
    bool isComplete = false;
    WriteTrouble trouble = WriteTrouble::None;
};

using ReportProgress = std::function<void(int index, const FileEntity&)>;

std::mutex unpackingMutex;

// Unpacks all valid files and logs the invalid ones. If several files cannot be written, the outcome contains
// the reason for the last one.
Outcome unpack(const std::vector<FileEntity>& entries, const ReportProgress& report) {
    std::lock_guard lock(unpackingMutex);
    if (Files::getWritablePath().empty()) return {.isComplete = false, .trouble = whyNotWritten()};
    createFolders();
    const std::string archive = Files::read(archiveName);
    std::vector<PackedFile> files = findFiles(entries, archive.size());
    Outcome outcome{.isComplete = !entries.empty() && files.size() == entries.size()};
    // Texts first: if the disk is full, the game can do without some pictures and sounds, but not without
    // texts.
    std::ranges::stable_partition(files, isTextFile);
    int index = 0;
    for (const auto& [entry, start] : files) {
        if (!staysInside(entry->filepath)) {
            log("unsafe name in the archive: %s", entry->filepath.c_str());
            outcome.isComplete = false;
        } else if (!unpackFile(*entry, archive.data() + start)) {
            outcome.isComplete = false;
            outcome.trouble = whyNotWritten(static_cast<size_t>(entry->size));
        }
        report(index, *entry);
        ++index;
    }
    flushToDisk();
    Files::refresh();
    return outcome;
}

// Returns the root element of a packaged XML file, or null if the file is missing or damaged.
const tinyxml2::XMLElement* parse(tinyxml2::XMLDocument& document, const char* file) {
    const std::string text = Files::read(file);
    const bool isValid = document.Parse(text.data(), text.size()) == tinyxml2::XML_SUCCESS;
    return isValid ? document.RootElement() : nullptr;
}

}  // namespace

FileTools* FileTools::shareInstance() {
    static FileTools* tools = [] {
        auto* made = new FileTools;
        made->readXML();
        return made;
    }();
    return tools;
}

void FileTools::readXML() {
    tinyxml2::XMLDocument document;
    const tinyxml2::XMLElement* index = parse(document, archiveIndex);
    if (!index) return;
    if (const char* edition = index->Attribute("edition")) m_edition = edition;
    if (const char* version = index->Attribute("resource_version")) m_resourceVersion = version;
    for (const auto* row = index->FirstChildElement(); row; row = row->NextSiblingElement()) {
        FileEntity& entry = m_entries.emplace_back();
        entry.id = row->IntAttribute("id");
        if (const char* name = row->Attribute("filename")) entry.filename = name;
        if (const char* path = row->Attribute("filepath")) entry.filepath = path;
        entry.offset = row->IntAttribute("offset");
        entry.size = row->IntAttribute("size");
    }
}

// Unpacks on another thread and reports to `progress` on the main thread. Tests and scripts wait while the
// `errand` exists. The last callback owns the errand and the receiver, because both must be deleted on the
// main thread.
void FileTools::UnZipAsync(IProgress* progress) {
    auto receiver = std::make_shared<Receiver<IProgress>>(progress);
    auto errand = std::make_shared<Errand>();
    std::thread([this, receiver, errand, entries = m_entries]() mutable {
        auto* director = Director::getInstance();
        const int total = static_cast<int>(entries.size());
        const Outcome outcome = unpack(entries, [&](int index, const FileEntity& entry) {
            director->runOnMainThread([receiver, index, total, name = entry.filename] {
                if (auto* screen = receiver->get()) screen->updateProgress(index, total, name);
            });
        });
        director->runOnMainThread(
            [this, receiver = std::move(receiver), errand = std::move(errand), outcome] {
                InstalledResources::endUnpacking(m_edition, outcome.isComplete);
                m_trouble = outcome.trouble;
                if (auto* screen = receiver->get()) screen->success();
            });
    }).detach();
}

bool FileTools::UnZip() {
    return unpack(m_entries, [](int, const FileEntity&) {}).isComplete;
}

// The file contains two elements: the name of the app store, and its number.
void FileTools::readChannelXMl() {
    tinyxml2::XMLDocument document;
    const tinyxml2::XMLElement* root = parse(document, "channel.xml");
    const tinyxml2::XMLElement* name = root ? root->FirstChildElement() : nullptr;
    if (!name) return;
    auto textOf = [](const tinyxml2::XMLElement* element) {
        return std::string(element && element->GetText() ? element->GetText() : "");
    };
    PlatformTools::getInstance()->platform = textOf(name);
    PlatformTools::getInstance()->channelValue = textOf(name->NextSiblingElement());
}

bool FileTools::createDirectory(const char* path) {
    return mkdir(path, 0777) == 0 || errno == EEXIST;
}
