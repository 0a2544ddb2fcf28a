#pragma once

#include <memory>
#include <string>

#include "Updater/FileTools.h"
#include "Updater/Receiver.h"
#include "engine/scene/Node.h"

class DownLoadNode;

// Receives the progress of a download.
class DownLoadDelegate {
public:
    virtual ~DownLoadDelegate() = default;
    virtual void onSuccess(DownLoadNode*) {}  // downloaded and unpacked
    virtual void onProgress(float /*percent*/, double /*downloaded*/, double /*total*/) {}
    virtual void onError(std::string /*message*/) {}  // may be called twice for one download
    virtual void onStart(std::string) {}
    virtual void unZipProgress(std::string /*entryName*/, float /*index*/, float /*count*/) {}
};

// Downloads a zip package to a folder, unpacks it there, and makes the folder the first search path.
//
// Each download has its own thread, but only one runs at a time. The thread does not access the node, only a
// `Transfer` that both own, so the node can be deleted during a download.
class DownLoadNode : public Node {
public:
    // `Ready` is the first state. If unpacking fails, the state stays `Unpacking`.
    enum State { Downloading = 0, Ready = 1, Downloaded = 2, Unpacking = 3, Unpacked = 4, Finished = 5 };

    static DownLoadNode* create();
    DownLoadNode();
    ~DownLoadNode() override;

    // Starts a download. Files are unpacked without the package's top folder, unless `keepRoot` is true.
    void rebuild(const std::string& url, DownLoadDelegate* delegate, const std::string& storagePath,
                 bool keepRoot);
    int getDownLoadState() const;
    bool isAbsent() const;  // the server has no such package
    WriteTrouble getTrouble() const;

    void onEnterTransitionDidFinish() override;
    void onExit() override;
    void update(float) override;

    struct Transfer;

private:
    void start();
    static void transferEnded(const std::shared_ptr<Transfer>& transfer, const char* problem);
    void unZipSelf();
    bool uncompress();
    void setSearchPath();

    std::shared_ptr<Transfer> m_transfer;
    Receiver<DownLoadDelegate> m_delegate;
    std::string m_storagePath;
    std::string m_currentEntry;
    float m_entryIndex = 0, m_entryCount = 0;
    bool m_keepRoot = false;
};
