// Downloads a package on a thread of its own and unpacks it on the main thread. `update` starts each next
// step and reports the progress (see `DownLoadNode::State`).
#include "Updater/DownLoadNode.h"

#include <minizip/unzip.h>

#include <atomic>
#include <cstdio>
#include <mutex>
#include <thread>
#include <vector>

#include "Parse/CGameData.h"
#include "Updater/FileTools.h"
#include "Updater/NewFile.h"
#include "engine/base/Errand.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/net/Download.h"
#include "engine/scene/Director.h"

// The data that the node shares with the thread of its download. The thread reads the strings and writes the
// atomic members. All other members belong to the main thread.
struct DownLoadNode::Transfer {
    std::string url;
    std::string name, file;  // the name of the package, and its full path
    std::atomic<int> state{Ready};
    std::atomic<int> status{0};  // the HTTP status of the reply
    std::atomic<WriteTrouble> trouble{WriteTrouble::None};
    // Call this when a file could not be written, but before deleting it, because that could free some space.
    void findTrouble() { trouble = whyNotWritten(0); }

    int percent = 0;
    double downloaded = 0, total = 0;
    WeakPtr<DownLoadNode> node;  // main thread only
};

namespace {

std::mutex downloadMutex;  // allows only one download at a time
int lastPercent = 0;       // the last reported progress; guarded by `downloadMutex`

using TransferPtr = std::shared_ptr<DownLoadNode::Transfer>;

void reportProgress(const TransferPtr& transfer, double expected, double received) {
    int percent = expected > 0 ? static_cast<int>(received / expected * 100) : 0;
    if (percent == lastPercent) return;
    lastPercent = percent;
    Director::getInstance()->runOnMainThread([transfer, percent, expected, received] {
        transfer->percent = percent;
        transfer->downloaded = received;
        transfer->total = expected;
    });
}

// Downloads the package. Returns null on success, otherwise an error message for apps that use the game as a
// library. The player sees a different text, which depends on `trouble`.
const char* fetch(const TransferPtr& transfer) {
    // If the download is interrupted, this list helps to delete the unfinished file.
    const bool isListed = FileTools::noteFetched({transfer->name});
    FILE* file = isListed ? std::fopen(transfer->file.c_str(), "wb") : nullptr;
    if (!file) {
        log("can not create file %s", transfer->file.c_str());
        transfer->findTrouble();
        return "创建文件错误";
    }
    bool isWritten = true;
    const DownloadEnd end = download(
        transfer->url,
        [&](std::string_view bytes) {
            isWritten = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
            return isWritten;
        },
        [&](double expected, double received) { reportProgress(transfer, expected, received); });
    transfer->status = end.status;
    isWritten &= std::fclose(file) == 0;
    const bool isReceived = bool(end);
    if (isReceived && isWritten) return nullptr;
    if (!isWritten) transfer->findTrouble();
    log("error when download package");
    return "网络错误";
}

// An open zip file, which is closed at the end of the block.
class ZipFile {
public:
    explicit ZipFile(const std::string& path) : handle(unzOpen(path.c_str())) {}
    ~ZipFile() {
        if (handle) unzClose(handle);
    }
    ZipFile(const ZipFile&) = delete;
    ZipFile& operator=(const ZipFile&) = delete;
    operator unzFile() const { return handle; }

private:
    unzFile handle;
};

// Reads the names of all entries. Returns false if an entry cannot be read or would be written outside the
// folder.
bool readNames(unzFile zip, const std::string& path, std::vector<std::string>& names) {
    unz_global_info info;
    if (unzGetGlobalInfo(zip, &info) != UNZ_OK) {
        log("can not read file global info of %s", path.c_str());
        return false;
    }
    for (uLong i = 0; i < info.number_entry; ++i) {
        char name[512];
        unz_file_info entry;
        if ((i > 0 && unzGoToNextFile(zip) != UNZ_OK) ||
            unzGetCurrentFileInfo(zip, &entry, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK ||
            entry.size_filename >= sizeof name) {
            log("can not read file info");
            return false;
        }
        names.emplace_back(name, entry.size_filename);
        if (!staysInside(names.back())) {
            log("unsafe name in the package: %s", names.back().c_str());
            return false;
        }
    }
    return unzGoToFirstFile(zip) == UNZ_OK || names.empty();
}

bool copyEntry(unzFile zip, NewFile& file, DownLoadNode::Transfer& transfer) {
    char bytes[8192];
    while (true) {
        const int count = unzReadCurrentFile(zip, bytes, sizeof bytes);
        if (count == 0) return true;
        if (count < 0) {
            log("can not read zip file %s, error code is %d", transfer.file.c_str(), count);
            return false;
        }
        if (!file.write(bytes, static_cast<size_t>(count))) {
            transfer.findTrouble();
            return false;
        }
    }
}

// Returns false if the current entry is damaged or cannot be written.
bool unpackEntry(unzFile zip, const std::string& path, DownLoadNode::Transfer& transfer) {
    if (unzOpenCurrentFile(zip) != UNZ_OK) {
        log("can not open file %s", path.c_str());
        return false;
    }
    NewFile file(path);
    const bool isCopied = copyEntry(zip, file, transfer);
    const bool isSound = unzCloseCurrentFile(zip) == UNZ_OK;  // false if the checksum is wrong
    if (isCopied && isSound) {
        if (file.finish()) return true;
        transfer.findTrouble();
    }
    log("can not unpack %s", path.c_str());
    return false;
}

}  // namespace

DownLoadNode* DownLoadNode::create() {
    return make<DownLoadNode>();
}

DownLoadNode::DownLoadNode() : m_transfer(std::make_shared<Transfer>()) {}

DownLoadNode::~DownLoadNode() = default;

int DownLoadNode::getDownLoadState() const {
    return m_transfer->state;
}

bool DownLoadNode::isAbsent() const {
    return m_transfer->status == 404;
}

WriteTrouble DownLoadNode::getTrouble() const {
    return m_transfer->trouble;
}

void DownLoadNode::rebuild(const std::string& url, DownLoadDelegate* delegate, const std::string& storagePath,
                           bool keepRoot) {
    m_keepRoot = keepRoot;
    m_zipName = format("%ld.zip", CGameData::getInstance()->getTimeStamp());
    m_delegate = delegate;
    m_storagePath = storagePath;
    FileTools::createDirectory(storagePath.c_str());
    m_transfer = std::make_shared<Transfer>();
    m_transfer->url = url;
    m_transfer->name = m_zipName;
    if (!m_storagePath.empty()) m_transfer->file = m_storagePath + m_zipName;
    m_transfer->node = this;
    start();
}

void DownLoadNode::start() {
    // Scripts and tests wait until the `errand` has been released.
    std::thread([transfer = m_transfer, errand = std::make_shared<Errand>()]() mutable {
        const char* problem = nullptr;
        {
            std::lock_guard lock(downloadMutex);
            transfer->state = Downloading;
            problem = fetch(transfer);
        }
        // Release the last reference to the transfer on the main thread, because it contains a reference to
        // the node.
        Director::getInstance()->runOnMainThread(
            [transfer = std::move(transfer), errand = std::move(errand), problem] {
                DownLoadNode* node = transfer->node;
                if (problem && node && node->m_delegate.get()) node->m_delegate.get()->onError(problem);
                // Also after an error. Unpacking then fails, too, and apps expect to receive both errors.
                transfer->state = Downloaded;
            });
    }).detach();
}

void DownLoadNode::onEnterTransitionDidFinish() {
    Node::onEnterTransitionDidFinish();
    scheduleUpdate();
}

void DownLoadNode::onExit() {
    unscheduleUpdate();
    Node::onExit();
}

void DownLoadNode::update(float) {
    DownLoadDelegate* delegate = m_delegate.get();
    switch (m_transfer->state) {
        case Downloading:
            if (delegate) {
                delegate->onProgress(static_cast<float>(m_transfer->percent), m_transfer->downloaded,
                                     m_transfer->total);
            }
            break;
        case Downloaded:
            m_transfer->state = Unpacking;
            unZipSelf();
            break;
        case Unpacking:
            if (delegate) delegate->unZipProgress(m_currentEntry, m_entryIndex, m_entryCount);
            break;
        case Unpacked: {
            auto transfer = m_transfer;  // the delegate may start another download
            if (delegate) delegate->onSuccess(this);
            transfer->state = Finished;
            break;
        }
        default: break;
    }
}

void DownLoadNode::unZipSelf() {
    bool unpacked = uncompress();
    Director::getInstance()->runOnMainThread([self = WeakPtr<DownLoadNode>(this), unpacked] {
        if (!self) return;
        if (!unpacked) {
            if (auto* delegate = self->m_delegate.get()) delegate->onError("uncompress Error!");
            return;
        }
        self->setSearchPath();
        std::remove(self->m_transfer->file.c_str());
        self->m_transfer->state = Unpacked;
    });
}

bool DownLoadNode::uncompress() {
    ZipFile zip(m_transfer->file);
    if (!zip) {
        log("can not open downloaded zip file %s", m_transfer->file.c_str());
        return false;
    }
    std::vector<std::string> names;
    if (!readNames(zip, m_transfer->file, names)) return false;
    log("start uncompressing");
    m_entryCount = static_cast<float>(names.size());

    // The package's top folder, which is removed from the names of its files.
    const std::string topFolder = !m_keepRoot && !names.empty() && names[0].ends_with('/') ? names[0] : "";
    std::vector<std::string> files = names;
    for (std::string& file : files) {
        if (!topFolder.empty() && file.starts_with(topFolder)) file.erase(0, topFolder.size());
    }
    if (!FileTools::noteFetched(files)) {
        m_transfer->findTrouble();
        return false;
    }
    for (size_t i = 0; i < files.size(); ++i) {
        m_currentEntry = names[i];
        m_entryIndex = static_cast<float>(i);
        const std::string& name = files[i];
        if (!name.empty() && !createFoldersFor(m_storagePath, name)) {
            m_transfer->findTrouble();
            return false;
        }
        const bool isFile = !name.empty() && !name.ends_with('/');
        if (isFile && !unpackEntry(zip, m_storagePath + name, *m_transfer)) return false;
        if (i + 1 < files.size() && unzGoToNextFile(zip) != UNZ_OK) {
            log("can not read next file");
            return false;
        }
    }
    FileTools::flushToDisk();
    log("end uncompressing");
    return true;
}

void DownLoadNode::setSearchPath() {
    auto paths = Files::getSearchPaths();
    paths.insert(paths.begin(), m_storagePath);
    Files::setSearchPaths(paths);
}
