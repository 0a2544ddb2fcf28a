#include "Pending/PlainPopup.h"
#include "SceneManager.h"
#include "UI/ActivityUI/NoticeUI.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "UI/Chat/ChatLayer.h"
#include "UI/Hub/MailLayer.h"
#include "UI/Hub/NewFuncOpen.h"
#include "UI/Profile/RankUI.h"
#include "UI/Tasks/TaskRemindLayer.h"
#include "engine/base/NotificationCenter.h"

TaskRemindLayer* TaskRemindLayer::create() {
    return plainPopup<TaskRemindLayer>("Tasks wait");
}

RankUI* RankUI::create() {
    return plainPopup<RankUI>("The best players", [] { post("cmd_rankshow"); });
}

pvpWaitLayer* pvpWaitLayer::create() {
    return plainPopup<pvpWaitLayer>("Nobody can be found yet",
                                    [] { SceneManager::getInctanse()->RunScece(Stage::TeamFormation); });
}

MailLayer* MailLayer::create() {
    return plainPopup<MailLayer>("Mail", [] { post("cmd_reddotshow"); });
}

NewFuncOpen* NewFuncOpen::create(const std::string& feature) {
    return plainPopup<NewFuncOpen>(feature + " is open",
                                   [feature] { post("cmd_newfuncopen", TextObject::create(feature)); });
}

ChatLayer* ChatLayer::create() {
    return plainPopup<ChatLayer>("Chat");
}

NoticeUI* NoticeUI::create() {
    return plainPopup<NoticeUI>("News");
}
