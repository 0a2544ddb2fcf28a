#include "UI/Hub/PlayLoading.h"

#include <utility>
#include <vector>

#include "CoreFight/Board/SpritePools.h"
#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"

namespace {

constexpr float tick = 0.1f, lastLook = 0.2f;
constexpr int stepOfPictures = 3, fastest = 10;
constexpr int mostShownQuality = 4;

// Of any card that a player may know. After a new login there is none yet.
std::string randomPicture() {
    if (SceneManager::getInctanse()->m_lastStage == Stage::Login2) return "";
    std::vector<std::string> pictures;
    for (const CardBase* card : CGameData::getInstance()->allCardBase) {
        if (card->quality <= mostShownQuality) pictures.push_back(card->picture + "_card_img.jpg");
    }
    return pictures.empty() ? "1_card_img.jpg" : pictures[Random::arc4random() % pictures.size()];
}

}  // namespace

PlayLoading* PlayLoading::create() {
    return make<PlayLoading>();
}

bool PlayLoading::init() {
    if (!Layer::init()) return false;
    openPage(randomPicture(), CGameData::getInstance()->getLanguageFromConfigRandom("login_tips"));
    schedule(&PlayLoading::step, tick);
    return true;
}

void PlayLoading::loadNextPic() {
    auto* pictures = ParseEncryption::getInstance();
    pictures->removeAllOrUnusePic(true);
    if (CGameData::getInstance()->loadingToBattle) {
        pictures->Add_PlayLayer_Plist();
    } else {
        pictures->Add_MianLayer_Plist();
    }
}

void PlayLoading::step(float) {
    if (++steps == stepOfPictures) loadNextPic();
    progress += static_cast<int>(Random::arc4random() % fastest);
    showProgress(static_cast<float>(progress));
    if (progress < 100) return;
    unschedule(&PlayLoading::step);
    runAction(sequence(wait(lastLook), call([this] { leadOn(); })));
}

void PlayLoading::leadOn() {
    auto* scenes = SceneManager::getInctanse();
    if (CGameData::getInstance()->loadingToBattle) {
        FragmentSpritePool::getInstance()->build();
        SuShiAnimeSpritePool::getInstance()->build();
        scenes->RunScece(Stage::Battle);
        return;
    }
    const int next = std::exchange(scenes->m_nextStage, -2);
    scenes->RunScece(next < 0 ? Stage::Hub : static_cast<enum_LyaerStage>(next));
}
