// The loading screen before and after a battle. The progress bar is only decoration: it grows at random, and
// one step loads all pictures.
#include "UI/Hub/PlayLoading.h"

#include <utility>
#include <vector>

#include "CoreFight/Board/SpritePools.h"
#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "engine/base/Random.h"

namespace {

constexpr float secondsPerStep = 0.1f, secondsAtTheEnd = 0.2f;
constexpr int stepThatLoadsPictures = 3;  // this page is visible by then; it freezes during the step
constexpr int progressLimitPerStep = 10;  // a step adds 0 to 9 percent
constexpr int highestShownQuality = 4;

// Returns the picture of a random card. If the player has just logged out and in again, returns "" to keep
// the layout's picture.
std::string randomPicture() {
    if (SceneManager::getInctanse()->m_lastStage == Stage::Login2) return "";
    std::vector<std::string> pictures;
    for (const CardBase* card : CGameData::getInstance()->allCardBase) {
        if (card->quality <= highestShownQuality) pictures.push_back(card->picture + "_card_img.jpg");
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
    schedule(&PlayLoading::step, secondsPerStep);
    return true;
}

void PlayLoading::loadNextPic() {
    auto* pictures = ParseEncryption::getInstance();
    pictures->removeAllOrUnusePic(/*all=*/true);
    if (CGameData::getInstance()->loadingToBattle) {
        pictures->Add_PlayLayer_Plist();
    } else {
        pictures->Add_MianLayer_Plist();
    }
}

void PlayLoading::step(float) {
    ++steps;
    if (steps == stepThatLoadsPictures) loadNextPic();
    progress += static_cast<int>(Random::arc4random() % progressLimitPerStep);
    showProgress(static_cast<float>(progress));
    if (progress < 100) return;
    unschedule(&PlayLoading::step);
    callAfter(secondsAtTheEnd, [this] { openNextScreen(); });
}

void PlayLoading::openNextScreen() {
    auto* scenes = SceneManager::getInctanse();
    if (CGameData::getInstance()->loadingToBattle) {
        FragmentSpritePool::getInstance()->build();
        SuShiAnimeSpritePool::getInstance()->build();
        scenes->RunScece(Stage::Battle);
        return;
    }
    const int next = std::exchange(scenes->m_nextStage, SceneManager::NoNextStage);
    const bool isChosen = next >= 0;
    if (isChosen && scenes->RunScece(static_cast<enum_LyaerStage>(next))) return;
    scenes->RunScece(Stage::Hub);  // also if the chosen screen cannot be built
}
