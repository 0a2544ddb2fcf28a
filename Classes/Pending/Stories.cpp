// Stories and the pages between scripted battles: each goes on at once with what would follow it.
#include "Pending/PlainPopup.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityConquer.h"
#include "UI/CityConstruction/CityTalk.h"
#include "UI/CityConstruction/CityTalkChallenge.h"
#include "UI/CityConstruction/GuideTalk.h"
#include "UI/NoviceGuide/ConditionFightLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NewBieTeachLayer.h"
#include "UI/NoviceGuide/VSLayer.h"

namespace {

// Only prepares the change of scene, which happens when the returned function is called. The stage
// is captured by value, so it outlives this call.
std::function<void()> run(enum_LyaerStage stage) {
    return [stage] { SceneManager::getInctanse()->RunScece(stage); };
}

void goOnWithGuide() {
    MaskLayer::getInstance()->MaskCallbackTarget();
}

}  // namespace

// Passes no function to go on with, unlike the other pages here.
CityConquer* CityConquer::create() {
    return plainPopup<CityConquer>("A city can be opened");
}

// The flag tells on which side of the battle the story is: true leads on to loading the battle,
// false back to the conquest map. The number is ignored.
CityTalk* CityTalk::create(bool before, int) {
    return plainPopup<CityTalk>("A story", run(before ? Stage::BattleLoading : Stage::ConquestMap));
}

// Only list 0 leads into a battle. With list 2, for example, the player goes to the challenge
// stage.
CityTalkChallenge* CityTalkChallenge::create(int list, int) {
    return plainPopup<CityTalkChallenge>("A story", run(list == 0 ? Stage::BattleLoading : Stage::Challenge));
}

GuideTalk* GuideTalk::create(int, int) {
    return plainPopup<GuideTalk>("A story", run(Stage::BattleLoading));
}

VSLayer* VSLayer::create() {
    // Passes the function itself without calling it, so the mask's callback target is looked up
    // only when the popup goes on.
    return plainPopup<VSLayer>("A battle", goOnWithGuide);
}

ConditionFightLayer* ConditionFightLayer::create() {
    return plainPopup<ConditionFightLayer>("What this battle asks for", goOnWithGuide);
}

NewBieTeachLayer* NewBieTeachLayer::create() {
    return plainPopup<NewBieTeachLayer>("A lesson", goOnWithGuide);
}
