#pragma once

#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "Updater/DownLoadNode.h"
#include "Updater/FileTools.h"
#include "engine/scene/Layer.h"

// The first screen of the game. It unpacks the archive of a new app, asks the server for updates, downloads
// them, and opens the login screen.
class UpgradeNew : public Layer, public DownLoadDelegate, public IProgress {
public:
    static UpgradeNew* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;
    void onExit() override;
    void update(float) override;

    void updateProgress(int current, int total, std::string name) override;
    void success() override;

    void onSuccess(DownLoadNode*) override;
    void onError(std::string message) override;
    void onProgress(float percent, double downloaded, double total) override;
    void unZipProgress(std::string name, float index, float count) override;

    void MainLayerShowNotice(Ref*);
    void showUpdateTip();
    void clickCallback(Ref*);
    void canelCallback(Ref*);
    void callback(Ref*);
    void downZip(const std::string& url);

private:
    void unpackIfNeeded();
    void askServer(Ref*);
    void fetchUpdate();
    void finishUpdates();
    void checkLanguagePack();
    void leaveSoon();
    void fetchAgain(Ref*);

    using Answer = void (UpgradeNew::*)(Ref*);
    TIPLayer* openBox(const std::string& text, int boxType, Answer ok, Answer cancel);
    void showText(const std::string& text);
    void showTip(const char* key);
    void fillBar(float part, float whole);

    WeakPtr<Text> m_tipText;
    WeakPtr<LoadingBar> m_loadingBar;

    // --- The current download
    WeakPtr<DownLoadNode> m_download;
    std::string m_url;
    bool m_isLanguagePack = false;  // not an update
    bool m_hasFailed = false;       // further errors of this download are ignored
    size_t m_update = 0;            // the index of the update
};
