// Downloads a package on a thread of its own and unpacks it on the main thread. The state
// (`DownLoadNode::State`) advances like this:
//
//     Ready       -> Downloading  when the thread starts the download
//     Downloading -> Downloaded   when the thread has ended, even after an error
//     Downloaded  -> Unpacking    in the next `update`, which unpacks the whole package
//     Unpacking   -> Unpacked     in the next frame, unless unpacking has failed
//     Unpacked    -> Finished     in the next `update`, which reports the success
//
// Apps that use the game as a library rely on these states. They also rely on two errors per failed download:
// after the first one, the node still tries to unpack the file, which fails, too.
#include "Updater/DownLoadNode.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <thread>

#include "Parse/CGameData.h"
#include "Updater/DownloadedFiles.h"
#include "Updater/FileTools.h"
#include "Updater/ZipPackage.h"
#include "engine/base/Errand.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/net/Download.h"
#include "engine/scene/Director.h"

// The data of one download, which the node shares with the thread.
struct DownLoadNode::Transfer {
    // For both threads. The strings do not change during the download.
    std::string url;
    std::string name, path;  // the package's name, and its full path
    std::atomic<State> state{Ready};
    std::atomic<int> httpStatus{0};
    std::atomic<WriteTrouble> trouble{WriteTrouble::None};

    // Only for the thread of the download.
    int reportedPercent = -1;

    // Only for the main thread.
    float percent = 0;
    double downloaded = 0, total = 0;
    WeakPtr<DownLoadNode> node;
};

// --- On the thread of the download

namespace {

std::mutex downloadMutex;  // allows only one download at a time

using TransferPtr = std::shared_ptr<DownLoadNode::Transfer>;

void reportProgress(const TransferPtr& transfer, double expected, double received) {
    const int percent = expected > 0 ? static_cast<int>(received / expected * 100) : 0;
    if (percent == transfer->reportedPercent) return;
    transfer->reportedPercent = percent;
    Director::getInstance()->runOnMainThread([transfer, percent, expected, received] {
        transfer->percent = static_cast<float>(percent);
        transfer->downloaded = received;
        transfer->total = expected;
    });
}

// Downloads the package. Returns null on success, otherwise an error message for apps that use the game as a
// library. The player sees a different text, which depends on `trouble`.
const char* fetch(const TransferPtr& transfer) {
    std::lock_guard lock(downloadMutex);
    transfer->state = DownLoadNode::Downloading;
    // If the download is interrupted, this list helps to delete the unfinished file.
    const bool isListed = DownloadedFiles::add({transfer->name});
    FILE* file = isListed ? std::fopen(transfer->path.c_str(), "wb") : nullptr;
    if (!file) {
        log("can not create file %s", transfer->path.c_str());
        transfer->trouble = whyNotWritten();
        return "创建文件错误";
    }
    bool isWritten = true;
    std::uint64_t size = 0;
    const DownloadEnd end = download(
        transfer->url,
        [&](std::string_view bytes) {
            size += bytes.size();
            if (size > ZipPackage::maxBytes) return false;
            isWritten = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
            return isWritten;
        },
        [&](double expected, double received) { reportProgress(transfer, expected, received); });
    transfer->httpStatus = end.status;
    isWritten &= std::fclose(file) == 0;
    const bool isReceived = bool(end);
    if (isReceived && isWritten) return nullptr;
    if (!isWritten) transfer->trouble = whyNotWritten();
    log("error when download package");
    return "网络错误";
}

}  // namespace

// --- On the main thread

DownLoadNode* DownLoadNode::create() {
    return make<DownLoadNode>();
}

DownLoadNode::DownLoadNode() : m_transfer(std::make_shared<Transfer>()) {}

DownLoadNode::~DownLoadNode() = default;

int DownLoadNode::getDownLoadState() const {
    return m_transfer->state;
}

bool DownLoadNode::isAbsent() const {
    return m_transfer->httpStatus == 404;
}

WriteTrouble DownLoadNode::getTrouble() const {
    return m_transfer->trouble;
}

void DownLoadNode::rebuild(const std::string& url, DownLoadDelegate* delegate, const std::string& storagePath,
                           bool keepRoot) {
    m_keepRoot = keepRoot;
    m_delegate = delegate;
    m_storagePath = storagePath;
    FileTools::createDirectory(storagePath.c_str());
    m_transfer = std::make_shared<Transfer>();
    m_transfer->url = url;
    m_transfer->name = format("%ld.zip", CGameData::getInstance()->getTimeStamp());
    // Without a folder, the path stays empty. The download then fails and reports an error like any other.
    if (!storagePath.empty()) m_transfer->path = storagePath + m_transfer->name;
    m_transfer->node = this;
    start();
}

// Tests and scripts wait while the `errand` exists.
void DownLoadNode::start() {
    std::thread([transfer = m_transfer, errand = std::make_shared<Errand>()]() mutable {
        const char* problem = fetch(transfer);
        // Release the last reference to the transfer on the main thread, because it contains a reference to
        // the node.
        Director::getInstance()->runOnMainThread([transfer = std::move(transfer), errand = std::move(errand),
                                                  problem] { transferEnded(transfer, problem); });
    }).detach();
}

// By now, the node may have been deleted or may have started another download. `onError` can also delete the
// node or start another download.
void DownLoadNode::transferEnded(const std::shared_ptr<Transfer>& transfer, const char* problem) {
    DownLoadNode* node = transfer->node;
    const bool isCurrent = node && node->m_transfer == transfer;
    DownLoadDelegate* delegate = isCurrent ? node->m_delegate.get() : nullptr;
    if (problem && delegate) delegate->onError(problem);
    transfer->state = Downloaded;  // even after an error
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
    const auto transfer = m_transfer;  // the delegate may start another download
    DownLoadDelegate* delegate = m_delegate.get();
    switch (transfer->state) {
        case Downloading:
            if (delegate) delegate->onProgress(transfer->percent, transfer->downloaded, transfer->total);
            break;
        case Downloaded:
            transfer->state = Unpacking;
            unZipSelf();
            break;
        case Unpacking:  // only after a failure: reports the damaged entry in every frame
            if (delegate) delegate->unZipProgress(m_currentEntry, m_entryIndex, m_entryCount);
            break;
        case Unpacked:
            if (delegate) delegate->onSuccess(this);
            transfer->state = Finished;
            break;
        case Ready:
        case Finished: break;
    }
}

void DownLoadNode::unZipSelf() {
    const bool isUnpacked = uncompress();
    const WeakPtr<DownLoadNode> self = this;
    // This already is the main thread, so the function runs in the next frame.
    Director::getInstance()->runOnMainThread([self, transfer = m_transfer, isUnpacked] {
        if (!self) return;
        if (isUnpacked) {
            self->setSearchPath();
            std::remove(transfer->path.c_str());
            transfer->state = Unpacked;
        } else if (auto* delegate = self->m_delegate.get()) {
            delegate->onError("uncompress Error!");
        }
    });
}

bool DownLoadNode::uncompress() {
    ZipPackage package(m_transfer->path);
    const bool isUnpacked = package.unpackTo(m_storagePath, m_keepRoot);
    if (package.trouble != WriteTrouble::None) m_transfer->trouble = package.trouble;
    m_currentEntry = package.currentEntry;
    m_entryIndex = static_cast<float>(package.entryIndex);
    m_entryCount = static_cast<float>(package.entryCount);
    return isUnpacked;
}

void DownLoadNode::setSearchPath() {
    auto paths = Files::getSearchPaths();
    paths.insert(paths.begin(), m_storagePath);
    Files::setSearchPaths(paths);
}
