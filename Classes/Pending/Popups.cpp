#include "Pending/Popups.h"

#include "Parse/CGameData.h"
#include "UI/HelpUILayer/TIPLayer.h"

namespace {

std::string listed(const std::vector<itemMap>& items) {
    std::string words;
    for (const itemMap& item : items) {
        if (!words.empty()) words += ", ";
        words += item.name + " x " + std::to_string(item.count);
    }
    return words;
}

}  // namespace

bool PlainPopup::init(const std::string& words) {
    CreateTIPLayer(words, {this, &PlainPopup::done}, 2, nullptr);
    return true;
}

void PlainPopup::done(Ref*) {
    UICallbackTarget();
    removeFromParent();
}

RewardTipLayer* RewardTipLayer::create(const std::vector<itemMap>& items, bool) {
    return make<RewardTipLayer>(listed(items));
}

RewardUI* RewardUI::create(const LoginAward& award) {
    // Shown once: nothing else takes it off the list yet.
    auto& waiting = CGameData::getInstance()->loginAwards;
    if (!waiting.empty()) waiting.erase(waiting.begin());
    return make<RewardUI>(award.title + ": " + listed(award.award));
}

RecommendCard* RecommendCard::create() {
    CGameData::getInstance()->recommendCardPrice = -1;
    return make<RecommendCard>("An offer of cards");
}

TaskRemindLayer* TaskRemindLayer::create() {
    return make<TaskRemindLayer>("Tasks wait");
}
