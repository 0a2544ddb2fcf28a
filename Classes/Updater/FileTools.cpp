#include "Updater/FileTools.h"

#include <sys/stat.h>
#include <tinyxml2.h>

#include <cerrno>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "Platform/PlatformTools.h"
#include "Updater/NewFile.h"
#include "Updater/Receiver.h"
#include "engine/base/Errand.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"

namespace {

constexpr size_t bytesBeforeFirst = 12, bytesBetween = 13;

std::mutex unpacking;  // one at a time

using Written = std::function<void(int index, const FileEntity&)>;

bool unpackEntry(const FileEntity& entry, const char* bytes) {
    if (!staysInside(entry.filepath)) {
        log("unsafe name in the archive: %s", entry.filepath.c_str());
        return false;
    }
    std::string root = Files::getWritablePath();
    if (!createFoldersFor(root, entry.filepath)) return false;
    NewFile file(root + entry.filepath);
    if (file.write(bytes, static_cast<size_t>(entry.size)) && file.finish()) return true;
    log("can not write %s", entry.filepath.c_str());
    return false;
}

// Writes what is whole and logs the rest; true when nothing was left out.
bool unpack(const std::vector<FileEntity>& entries, const Written& written) {
    std::lock_guard lock(unpacking);
    for (const char* folder : {"/Music", "/card", "/cha", "/CardBigIcon", "/CardSmallIcon", "/CardHeadIcon",
                               "/CsbUpdate", "/CityBackground", "/ItemIcon", "/SpineAnime", "/localImage"}) {
        FileTools::createDirectory((Files::getWritablePath() + folder).c_str());
    }
    std::string archive = Files::read("yy.yy");
    bool complete = !archive.empty() && !entries.empty();
    size_t position = bytesBeforeFirst;
    for (size_t k = 0; k < entries.size(); ++k) {
        const FileEntity& entry = entries[k];
        if (entry.size < 0 || position + static_cast<size_t>(entry.size) > archive.size()) {
            log("the archive ends before %s", entry.filepath.c_str());
            complete = false;
            break;
        }
        complete = unpackEntry(entry, archive.data() + position) && complete;
        position += static_cast<size_t>(entry.size) + bytesBetween;
        written(static_cast<int>(k), entry);
    }
    Files::forgetHits();
    return complete;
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
    std::string text = Files::read("aa.xml");
    if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS || !document.RootElement()) return;
    const auto* row = document.RootElement()->FirstChildElement();
    for (; row; row = row->NextSiblingElement()) {
        FileEntity entry;
        entry.id = row->IntAttribute("id");
        if (const char* name = row->Attribute("filename")) entry.filename = name;
        if (const char* path = row->Attribute("filepath")) entry.filepath = path;
        entry.offset = row->IntAttribute("offset");
        entry.size = row->IntAttribute("size");
        m_entries.push_back(entry);
    }
}

void FileTools::UnZipAsync(IProgress* progress) {
    // The thread hands its hold on the receiver back with its last call: it is given up on the main thread.
    auto receiver = std::make_shared<Receiver<IProgress>>(progress);
    auto errand = std::make_shared<Errand>();
    std::thread([receiver, errand, entries = m_entries]() mutable {
        auto* director = Director::getInstance();
        int total = static_cast<int>(entries.size());
        bool complete = unpack(entries, [&](int index, const FileEntity& entry) {
            director->runOnMainThread([receiver, index, total, name = entry.filename] {
                if (auto* told = receiver->get()) told->updateProgress(index, total, name);
            });
        });
        director->runOnMainThread([receiver = std::move(receiver), errand = std::move(errand), complete] {
            KeyValueStore::getInstance()->setBool("unpackpending", !complete);
            if (auto* told = receiver->get()) told->success();
        });
    }).detach();
}

bool FileTools::UnZip() {
    return unpack(m_entries, [](int, const FileEntity&) {});
}

void FileTools::readChannelXMl() {
    tinyxml2::XMLDocument document;
    std::string text = Files::read("channel.xml");
    if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS || !document.RootElement()) return;
    const auto* name = document.RootElement()->FirstChildElement();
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

bool createFoldersFor(const std::string& root, const std::string& file) {
    std::error_code problem;
    for (size_t slash = file.find('/', 1); slash != std::string::npos; slash = file.find('/', slash + 1)) {
        std::string folder = root + file.substr(0, slash);
        if (std::filesystem::is_directory(folder, problem)) continue;
        log("create directory %s", folder.c_str());
        if (FileTools::createDirectory(folder.c_str())) continue;
        log("can not create directory %s", folder.c_str());
        return false;
    }
    return true;
}

bool staysInside(const std::string& name) {
    size_t start = name.find_first_not_of('/');
    return start != std::string::npos && Files::isSafeName(std::string_view(name).substr(start));
}
