#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/Master.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

// Shows the player what they have to pick for a skill.

namespace {

constexpr Vec2 overBoard{663, 722};

// An army is locked if the skill does not allow any of its cards.
std::string requestFor(bool isGem, const Army* own, const Army* enemy) {
    if (isGem) return translated("Choose a gem");
    if (own->lock) return translated("Choose an enemy");
    return enemy->lock ? translated("Choose an ally") : translated("Choose any card");
}

// Adds a pulsing ring. Its centre is at `height`, from 0 at the bottom of the node to 1 at its top.
WeakPtr<Node> ring(Node* around, float scale, float height) {
    Spine* spine = CREATE_COMMON_SPINE("interface_Circle", around);
    if (!spine) return {};
    const Size area = around->getContentSize();
    spine->setPosition(area.width / 2, area.height * height);
    spine->setOpacity(190);
    spine->playForever("animation");
    spine->setScale(scale);
    spine->runAction(forever(sequence(scaleTo(0.5f, scale * 1.12f), scaleTo(0.5f, scale))));
    return spine;
}

}  // namespace

// While a skill asks for a pick, shows a prompt, and a ring around everything that can be picked. Called in
// every frame.
void PlayLayer::showPick() {
    auto* skills = SkillManage::getInstance();
    const bool isGem = skills->ISOpenTwoclick_SushiSprite();
    const bool isNeeded = isGem || skills->ISOpenTwoclick_CardSprite();
    if (!isNeeded) return hidePick();
    if (pickRequest) return;  // already shown
    addPickRequest(requestFor(isGem, ownArmy, enemyMaster->army));
    if (isGem) {
        addGemRings();
    } else {
        addCardRings();
    }
}

void PlayLayer::hidePick() {
    if (!pickRequest) return;
    pickRequest->removeFromParent();
    for (Node* one : pickRings) {
        if (one) one->removeFromParent();
    }
    pickRings.clear();
}

void PlayLayer::addPickRequest(const std::string& request) {
    auto* words = Text::create(request, Label::defaultFont, 30);
    words->enableOutline({20, 13, 10, 255}, 2);
    auto* plate = ImageView::create("pic_tips.png");
    constexpr float fadingWidth = 110;  // at each end of the plate
    plate->setMargins(Margins{fadingWidth, 8, fadingWidth, 8});
    const Size size(words->getContentSize().width + 2 * fadingWidth + 40, 58);
    plate->setContentSize(size);
    plate->setPosition(overBoard);
    words->setPosition(size.width / 2, size.height / 2);
    plate->addChild(words);
    addChild(plate, wordsZ);
    pickRequest = plate;
}

void PlayLayer::addGemRings() {
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (gem && !gem->isLock) pickRings.push_back(ring(gem, 0.88f, 0.5f));
    }
}

void PlayLayer::addCardRings() {
    for (const Army* army : {ownArmy, enemyMaster->army}) {
        for (CardSprite* card : army->cards) {
            if (card->isLive && !card->isLock) pickRings.push_back(ring(card, 1.2f, 0.58f));
        }
    }
}
