// The first request after the start of the game. The reply contains the notices, and the updates that the
// game has to download before the login. Unlike other replies, it has no "data", so `NetworkManager` passes
// the whole text to `parse_ActivtyData`.
#include "NetWork/ClientVersion.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SystemManager.h"
#include "Updater/FileTools.h"
#include "Updater/InstalledResources.h"
#include "engine/base/NotificationCenter.h"

namespace {

// A page is a list of texts, or null for an empty row on the notice board.
void readNotices(Json pages) {
    auto& notices = SystemManager::getInstance()->notices;
    notices.clear();
    for (Json page : pages.items()) {
        const bool isEmptyRow = !page;
        if (!page.isArray() && !isEmptyRow) continue;
        NoticeType& notice = notices.emplace_back();
        notice.pageName = page[0].text();
        notice.title = page[1].text();
        notice.picture = page[2].text();
        notice.content = page[3].text();
        notice.heading = page[4].text();
    }
}

void readUpdates(Json json) {
    CGameData* game = CGameData::getInstance();
    json.get("new_version_path", game->newVersionPath);
    if (bool opensStore; json.get("open_iTunes", opensStore)) game->openInBrowser = !opensStore;
    game->updateFiles.clear();  // without a list, there are no updates
    json.get("update_files", game->updateFiles);
    json.get("downloadurlhead", game->downloadUrlHead);
    json.get("latest_resource_version", game->latestResourceVersion);
    json.get("upadte_size", game->updateSize);
}

}  // namespace

void RequestData::send_GetNotice() {
    const std::string& packedVersion = FileTools::shareInstance()->m_resourceVersion;
    RequestText text;
    text.add("platform", "android")  // the same on all platforms
        .add("version", clientVersion)
        .add("channel", "")
        .add("resource_version", InstalledResources::version(packedVersion))
        .add("arena", serverRegion);
    send(RequestKind::None, text, "notice");
}

void RequestData::parse_ActivtyData(const std::string& text) {
    const JsonDocument reply("notice", text);
    if (!reply.isValid()) return;
    readNotices(reply["notice"]);
    readUpdates(reply.root());
    SystemManager::getInstance()->otherConfig.clear();  // until the login loads this table again
    post("CMD_Notice_Show");
}
