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

constexpr Vec2 middle{0.5f, 0.5f}, overBoard{663, 722};

std::string requestFor(bool isGem, const Army* own, const Army* enemy) {
    if (isGem) return translated("Choose a gem");
    if (own->lock) return translated("Choose an enemy");
    return enemy->lock ? translated("Choose an ally") : translated("Choose any card");
}

// Adds a pulsing ring. `height` is the position of its centre as a share of the node's height.
WeakPtr<Node> ring(Node* around, float size, float height) {
    Spine* spine = CREATE_COMMON_SPINE("interface_Circle", around, false, middle);
    if (!spine) return {};
    const Size room = around->getContentSize();
    spine->setPosition(room.width / 2, room.height * height);
    spine->setOpacity(190);
    spine->setAnimation(0, "animation", true);
    spine->setScale(size);
    spine->runAction(forever(sequence(scaleTo(0.5f, size * 1.12f), scaleTo(0.5f, size))));
    return spine;
}

}  // namespace

// While a skill asks for a pick, shows a prompt, and a ring around everything that can be picked. Hides them
// afterwards.
void PlayLayer::showPick() {
    auto* skills = SkillManage::getInstance();
    const bool isCard = skills->ISOpenTwoclick_CardSprite(), isGem = skills->ISOpenTwoclick_SushiSprite();
    const bool isNeeded = isCard || isGem, isShown = static_cast<bool>(pickRequest);
    if (isNeeded == isShown) return;
    if (isShown) {
        pickRequest->removeFromParent();
        for (Node* one : pickRings) {
            if (one) one->removeFromParent();
        }
        pickRings.clear();
        return;
    }

    auto* words = Text::create(requestFor(isGem, ownArmy, enemyMaster->army), Label::defaultFont, 30);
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

    constexpr float gemRingScale = 0.88f, cardRingScale = 1.2f;
    constexpr float gemRingHeight = 0.5f, cardRingHeight = 0.58f;
    if (isGem) {
        for (int cell = 0; cell < board::cells; ++cell) {
            if (sushiMatrix[cell] && !sushiMatrix[cell]->isLock)
                pickRings.push_back(ring(sushiMatrix[cell], gemRingScale, gemRingHeight));
        }
        return;
    }
    for (const Army* army : {ownArmy, enemyMaster->army}) {
        for (CardSprite* card : army->cards) {
            if (card->isLive && !card->isLock) pickRings.push_back(ring(card, cardRingScale, cardRingHeight));
        }
    }
}
