// Unpacks the game's archive, and lists and deletes downloaded files.
#include "Updater/FileTools.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <tinyxml2.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "Platform/PlatformTools.h"
#include "Tools/LocalMultiLanguage.h"
#include "Updater/NewFile.h"
#include "Updater/Receiver.h"
#include "engine/base/Errand.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"

namespace {

constexpr const char* fetchedList = "fetched.txt";

// The archive is a row of files without names. There are other bytes before the first file and between two
// files.
constexpr const char* archiveName = "yy.yy";
constexpr size_t bytesBeforeFirst = 12, bytesBetween = 13;

std::mutex unpackingMutex;

using ReportProgress = std::function<void(int index, const FileEntity&)>;

struct Outcome {
    bool isComplete = false;
    WriteTrouble trouble = WriteTrouble::None;
};

// Texts are unpacked first. If the disk is full, the game can do without some pictures and sounds, but not
// without texts.
bool isTextFile(const FileEntity& entry) {
    return entry.filepath.ends_with(".xml");
}

bool unpackEntry(const FileEntity& entry, const char* bytes) {
    std::string root = Files::getWritablePath();
    if (!createFoldersFor(root, entry.filepath)) return false;
    NewFile file(root + entry.filepath);
    if (file.write(bytes, static_cast<size_t>(entry.size)) && file.finish()) return true;
    log("can not write %s", entry.filepath.c_str());
    return false;
}

struct Place {
    const FileEntity* entry;
    size_t start;  // in the archive
};

// Finds the files in the archive. If the archive is too short, the last ones are missing.
std::vector<Place> findFiles(const std::vector<FileEntity>& entries, size_t archiveSize) {
    std::vector<Place> found;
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

// The search paths contain these folders, even if the archive has no files for them.
void createFolders() {
    for (const char* folder : {"/Music", "/card", "/cha", "/CardBigIcon", "/CardSmallIcon", "/CardHeadIcon",
                               "/CsbUpdate", "/CityBackground", "/ItemIcon", "/SpineAnime", "/localImage"}) {
        FileTools::createDirectory((Files::getWritablePath() + folder).c_str());
    }
}

// Unpacks all valid files and logs the invalid ones.
Outcome unpack(const std::vector<FileEntity>& entries, const ReportProgress& report) {
    std::lock_guard lock(unpackingMutex);
    if (Files::getWritablePath().empty()) return {false, whyNotWritten(0)};
    createFolders();
    const std::string archive = Files::read(archiveName);
    std::vector<Place> files = findFiles(entries, archive.size());
    Outcome outcome{!entries.empty() && files.size() == entries.size()};
    std::ranges::stable_partition(files, [](const Place& file) { return isTextFile(*file.entry); });
    int index = 0;
    for (const auto& [entry, start] : files) {
        if (!staysInside(entry->filepath)) {
            log("unsafe name in the archive: %s", entry->filepath.c_str());
            outcome.isComplete = false;
        } else if (!unpackEntry(*entry, archive.data() + start)) {
            outcome = {false, whyNotWritten(static_cast<size_t>(entry->size))};
        }
        report(index, *entry);
        ++index;
    }
    FileTools::flushToDisk();
    Files::refresh();
    return outcome;
}

std::vector<std::string> fetchedFiles() {
    std::ifstream list(Files::getWritablePath() + fetchedList);
    std::vector<std::string> files;
    for (std::string file; std::getline(list, file);) files.push_back(file);
    return files;
}

// `DownLoadNode` names a package after the time of its download, for example "1700000000.zip".
bool isPackage(const std::string& file) {
    return file.ends_with(".zip") && file.find_first_not_of("0123456789") == file.size() - 4;
}

}  // namespace

WriteTrouble whyNotWritten(size_t bytes) {
    std::string folder = Files::getWritablePath();
    // If the disk is full, the game's folder may not exist yet. The home directory is on the same disk.
    if (const char* home = std::getenv("HOME"); folder.empty() && home) folder = home;
    std::error_code problem;
    const auto space = std::filesystem::space(folder, problem);
    constexpr size_t spare = 64 << 10;  // for the file system itself
    return !problem && space.available < bytes + spare ? WriteTrouble::NoRoom : WriteTrouble::NoRight;
}

std::string wordsFor(WriteTrouble trouble) {
    const char* const key = trouble == WriteTrouble::NoRoom ? "key_L20" : "key_L21";
    return LocalMultiLanguage::getInstance()->ConvertByLanguage(key);
}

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
    if (const char* edition = document.RootElement()->Attribute("edition")) m_edition = edition;
    if (const char* version = document.RootElement()->Attribute("resource_version"))
        m_resourceVersion = version;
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
    // The thread passes its references to its last call, so that they are released on the main thread.
    auto receiver = std::make_shared<Receiver<IProgress>>(progress);
    auto errand = std::make_shared<Errand>();
    std::thread([this, receiver, errand, entries = m_entries]() mutable {
        auto* director = Director::getInstance();
        int total = static_cast<int>(entries.size());
        const Outcome outcome = unpack(entries, [&](int index, const FileEntity& entry) {
            director->runOnMainThread([receiver, index, total, name = entry.filename] {
                if (auto* told = receiver->get()) told->updateProgress(index, total, name);
            });
        });
        director->runOnMainThread(
            [receiver = std::move(receiver), errand = std::move(errand), outcome, this] {
                KeyValueStore::getInstance()->setBool("unpackpending", !outcome.isComplete);
                KeyValueStore::getInstance()->setString("edition", m_edition);
                m_trouble = outcome.trouble;
                if (auto* told = receiver->get()) told->success();
            });
    }).detach();
}

bool FileTools::UnZip() {
    return unpack(m_entries, [](int, const FileEntity&) {}).isComplete;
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

void FileTools::flushToDisk() {
#ifdef __ANDROID__
    sync();
#else
    const int folder = open(Files::getWritablePath().c_str(), O_RDONLY | O_DIRECTORY);
    if (folder < 0) return;
    syncfs(folder);
    close(folder);
#endif
}

void FileTools::removeRemains() {
    const std::string folder = Files::getWritablePath();
    if (folder.empty()) return;
    std::error_code problem;
    // The folder may contain other programs' files, so delete only files that the game has created.
    auto removeUnfinished = [&](const std::string& file) {
        if (staysInside(file)) std::filesystem::remove(folder + file + NewFile::ending, problem);
    };
    for (const FileEntity& entry : shareInstance()->m_entries) removeUnfinished(entry.filepath);
    for (const std::string& file : fetchedFiles()) {
        removeUnfinished(file);
        if (isPackage(file)) std::filesystem::remove(folder + file, problem);
    }
}

bool FileTools::noteFetched(const std::vector<std::string>& files) {
    std::ofstream list(Files::getWritablePath() + fetchedList, std::ios::app);
    for (const std::string& file : files) list << file << '\n';
    list.close();
    return bool(list);
}

void FileTools::removeFetched() {
    const std::string folder = Files::getWritablePath();
    std::error_code problem;
    for (const std::string& file : fetchedFiles()) {
        if (staysInside(file)) std::filesystem::remove(folder + file, problem);
    }
    std::filesystem::remove(folder + fetchedList, problem);
    Files::refresh();
}

bool createFoldersFor(const std::string& root, const std::string& file) {
    const std::filesystem::path folder = std::filesystem::path(root + file).parent_path();
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    if (problem) log("can not create directory %s", folder.c_str());
    return !problem;
}

bool staysInside(const std::string& name) {
    size_t start = name.find_first_not_of('/');
    return start != std::string::npos && Files::isSafeName(std::string_view(name).substr(start));
}
