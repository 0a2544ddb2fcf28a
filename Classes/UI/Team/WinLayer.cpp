#include "UI/Team/WinLayer.h"

#include "CoreFight/Guanka/GuankaManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "UI/Chests/ChestBoxShow.h"
#include "UI/Chests/ChestRules.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr int rows = 4, chestZ = 1002;
constexpr float secondsUntilAwards = 2.7f, secondsBetweenAwards = 0.2f, flightSeconds = 0.3f;

// Marks the next challenge room of the floor as open. After the last room, the floor's chest opens instead.
void openNextRoom() {
    auto* game = CGameData::getInstance();
    game->challengeLastRoomWon = game->challengeNextRoomOpen = false;
    if (game->fightType != FightType::ChallengeRoom || !game->challengeFromRoom) return;
    if (game->challengeRoomId == "5") {
        game->challengeLastRoomWon = true;
    } else {
        game->challengeNextRoomId = std::to_string(std::atoi(game->challengeRoomId.c_str()) + 1);
        game->challengeNextRoomOpen = true;
    }
}

// Tells the player why there is no bonus if they have won a challenge room without meeting its condition.
void showMissedBonus(Node* panel) {
    const auto* game = CGameData::getInstance();
    const bool isMissed = game->fightType == FightType::ChallengeRoom && !game->roomConditions.empty() &&
                          !GuankaManager::getInstance()->getISSatisfy();
    setShown(panel, "missedBonus", isMissed);
    if (isMissed) {
        setText(panel, "missedBonus", format(translated("Bonus missed: %s"), game->roomConditions.front()));
    }
}

bool isCard(const itemMap& item) {
    return item.name.find("card") != item.name.npos;
}

}  // namespace

WinLayer* WinLayer::create() {
    return make<WinLayer>();
}

bool WinLayer::init() {
    if (!Layer::init()) return false;
    openNextRoom();
    static constexpr Look look{.sound = "common_win.mp3",
                               .playerPanel = "jiangli1.csb",
                               .titleKey = "key709",
                               .ladderPanel = "PVPjiesuan.csb",
                               .lastFrame = 149,
                               .secondsUntilStars = 2.7f,
                               .isVictory = true};
    open(look);
    NotificationCenter::getInstance()->addObserver(this, &WinLayer::showLevelUp, "cmd_showuserlevelup");
    return true;
}

void WinLayer::showLevelUp(Ref*) {
    isCardPending = false;
}

void WinLayer::initWinLayer(bool animate) {
    addBackdrop();
    switch (CGameData::getInstance()->fightType) {
        case FightType::Ladder: addLadderPanel(animate); break;
        case FightType::Arena: {
            Node* panel = addPanel("JJCjiesuan.csb", animate);
            setText(panel, "Text_2", textOf("key96"));
            setText(panel, "Text_CS", std::to_string(CGameData::getInstance()->arenaWin));
            break;
        }
        default: addAwards(animate); break;
    }
    addPlayerPanel(animate);
}

// --- Rewards

void WinLayer::addAwards(bool animate) {
    isCardPending = true;
    Node* ground = bgActNodeCreate("jiangli3.csb", false);
    if (Spine* light = CREATE_COMMON_SPINE("interface_settlement02", ground, true, {0, 0})) {
        light->setPosition(142, 43);
        light->setAnimation(0, "animation", true);
    }
    if (Node* place = placeOf("jiangli3")) ground->setPosition(place->getPosition());
    showMissedBonus(ground);
    addChild(ground);
    if (!animate) return rewardShow(false);
    fadeInLater(ground, secondsUntilAwards);
    runAction(sequence(wait(secondsUntilAwards + 0.4f), call([this] { rewardShow(true); })));
}

void WinLayer::rewardShow(bool animate) {
    std::vector<itemMap> cards;
    float delaySeconds = 0;  // of the last row
    int row = 0;
    for (const itemMap& item : CGameData::getInstance()->fightRewardItems) {
        if (isCard(item)) {  // cards have their own pop-up
            cards.push_back(item);
        } else if (row < rows) {
            if (animate) delaySeconds = secondsBetweenAwards * static_cast<float>(row);
            addAward(item, placeOf(format("jiangli0%d", row).c_str()), delaySeconds, animate);
            ++row;
        }
    }
    runAction(sequence(wait(delaySeconds + flightSeconds), call([this, cards] {
                           isEntryOver = true;
                           if (cards.empty()) {
                               isCardPending = false;
                           } else {
                               addChild(GetNewCardLayer::create(cards, true));
                           }
                       })));
}

void WinLayer::addAward(const itemMap& item, Node* place, float delaySeconds, bool animate) {
    if (!place) return;
    Node* row = addLayout(this, "jiangli0.csb");
    const std::string light = CGameData::getInstance()->getItemEffectNameFromName(item).name;
    if (!light.empty()) playOn(row, light.c_str(), {41, 44}, Loop);
    auto* game = CGameData::getInstance();
    setPicture(row, "Image_JL0", game->getImageFromName(item).name);
    setText(row, "Text_JLX0", game->getNameFromItemMap(item));
    setText(row, "Text_JL0", std::to_string(item.count));
    const Vec2 home = place->getPosition();
    row->setPosition(animate ? Vec2(1334, home.y) : home);
    if (!animate) return;
    row->runAction(sequence(wait(delaySeconds), moveTo(flightSeconds, home), callWithNode([this](Node* node) {
                                playOn(node, "interface_settlement07", {345, 52});
                            })));
}

// --- The ladder: tokens of the player's city, and a chest

void WinLayer::fillLadderPanel(Node* panel) {
    const auto* game = CGameData::getInstance();
    const int tokens = game->ladderCityJeton;
    const bool hasTokens = !game->capitalCity.empty() && tokens > 0;
    for (const char* part : {"Image_DB", "Text_DB", "Text_DB1"}) setShown(panel, part, hasTokens);
    if (hasTokens) {
        setPicture(panel, "Image_DB", "icon_chengshidaibi1_big.png");
        setText(panel, "Text_DB", format(textOf("key5090"), ""));
        setText(panel, "Text_DB1", format(textOf("key510"), tokens));
    }

    setShown(panel, "noRoom", game->ladderAwardName.empty());
    if (hasTokens) moveApart(panel);
    setText(panel, "Text_LB", game->ladderAwardName);
    setPicture(panel, "Image_LB", "icon_tiantibaoxiang00.png");  // an outline until the chest lands there
}

// Moves the chest away from the middle of the panel, so that the tokens fit next to it.
void WinLayer::moveApart(Node* panel) {
    Node *token = find(panel, "Image_DB"), *box = find(panel, "Image_LB");
    if (!token || !box) return;
    const float distance = (token->getPositionX() - box->getPositionX()) / 2;
    for (const char* part : {"Image_DB", "Text_DB", "Text_DB1", "Image_LB", "Text_LB"}) {
        if (Node* node = find(panel, part)) node->setPositionX(node->getPositionX() - distance);
    }
}

void WinLayer::standingReached() {
    const auto* game = CGameData::getInstance();
    if (game->ladderAwardName.empty()) return;
    if (hasChestLanded) return chestLanded(nullptr);  // the player has skipped the animation
    const Node* place = find(this, "Image_LB");
    if (!place) return;
    const Vec2 middle =
        place->convertToWorldSpace(Vec2(place->getContentSize().width, place->getContentSize().height) / 2);
    auto* show = ChestBoxShow::create(game->ladderAwardQuality, middle);
    show->ADDUITarget({this, &WinLayer::chestLanded});
    addChild(show, chestZ);
    chest = show;
}

void WinLayer::chestLanded(Ref*) {
    hasChestLanded = true;
    const std::string picture = chestPicture(CGameData::getInstance()->ladderAwardQuality);
    setPicture(this, "Image_LB", picture.empty() ? chestPicture("a") : picture);
}
