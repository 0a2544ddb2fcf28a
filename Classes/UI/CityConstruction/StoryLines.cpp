// A story between the hero on the left and another speaker on the right. Derived classes provide the lines
// (`tell`) and decide what follows the story (`goOn`) or what the button "Skip" does (`skip`).
#include "UI/CityConstruction/StoryLines.h"

#include <algorithm>
#include <utility>

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

constexpr Color3B silentColour{82, 82, 82};
constexpr Vec2 arrowPlace{1190, 25};
constexpr float plateWidth = 300;
constexpr const char *heroSide = "0", *otherSide = "1";

const TalkDialogue* firstLineOf(const RefVector<TalkDialogue>& lines, const std::string& side) {
    for (const TalkDialogue* line : lines) {
        if (line->side == side) return line;
    }
    return nullptr;
}

}  // namespace

void StoryLines::tell(RefVector<TalkDialogue> story, int firstLine, const std::string& title) {
    lines = std::move(story);
    next = static_cast<size_t>(std::max(firstLine, 0));
    if (firstLine > 0 && next >= lines.size()) log("there is no such line: %d", firstLine);

    createPanel(title);
    introduceSpeakers();
    isEmpty = next >= lines.size();
    if (!isEmpty) initTalkUI();
    swallowTouches(this)->onTouchEnded = [this](Touch*, Event*) { initTalkUI(); };
}

void StoryLines::createPanel(const std::string& title) {
    Node* root = addBackground("juqing.csb");
    panel = find(root, "Panel_tujian");
    words = find<Text>(panel, "Text_NR");
    setText(panel, "Text_GQM", title);
    auto* game = CGameData::getInstance();
    if (const CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId))
        setPicture(root, "ground", format("city_%s.jpg", city->cityId));
    playSpine("interface_arrow", root, {.place = arrowPlace, .z = 10, .loops = true});
    bindClick(panel, "btn_TG", {this, &StoryLines::menuCallback});
    setText(panel, "btn_TG", textOf("key527"));             // "Skip"
    setShown(panel, "btn_TG", !isGuideEnabled("conquer"));  // the guide shows the whole story
}

// Shows both speakers as in their first lines, even if the story starts later. The hero is always visible,
// the other speaker only if they have a line.
void StoryLines::introduceSpeakers() {
    hero = findSpeaker("Image_ZJ", "Image_MZBG", "Text_MZ");
    hero.isHero = true;
    counterpart = findSpeaker("Image_NPC", "Image_MZBG_0", "Text_MZ_0");
    const TalkDialogue* heroLine = firstLineOf(lines, heroSide);
    const TalkDialogue* otherLine = firstLineOf(lines, otherSide);
    dress(hero, heroLine ? heroLine->cardId : "");
    if (otherLine) dress(counterpart, otherLine->cardId);
    if (counterpart.portrait) counterpart.portrait->setVisible(otherLine != nullptr);
}

StoryLines::Speaker StoryLines::findSpeaker(const char* portrait, const char* plate, const char* name) {
    Speaker speaker{.portrait = find<ImageView>(panel.get(), portrait),
                    .plate = find(panel.get(), plate),
                    .name = find<Text>(panel.get(), name)};
    if (!speaker.portrait) return speaker;
    speaker.ownColour = speaker.portrait->getColor();
    speaker.cardPlace = speaker.portrait->getPosition();
    return speaker;
}

void StoryLines::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    if (isEmpty) initTalkUI();  // leaves the screen, which is not possible while it is being built
}

// Shows the next line. After the last one, leaves the screen.
void StoryLines::initTalkUI() {
    if (isOver) return;
    if (next < lines.size()) return show(*lines[next++]);
    isOver = true;
    goOn();
}

void StoryLines::menuCallback(Ref*) {
    if (isOver) return;
    isOver = true;
    skip();
}

void StoryLines::show(const TalkDialogue& line) {
    if (words) words->setString(line.text);
    const bool isHero = line.side == heroSide;
    const bool hasSpeaker = isHero || line.side == otherSide;
    if (!hasSpeaker) return;  // the previous speaker stays lit
    for (const Speaker* speaker : {&hero, &counterpart}) light(*speaker, speaker->isHero == isHero);
    Speaker& speaking = isHero ? hero : counterpart;
    dress(speaking, line.cardId);
    fitText(speaking.name.get(), plateWidth);
}

// Shows a speaker in colour and with a name while they speak, otherwise dark and without a name.
void StoryLines::light(const Speaker& speaker, bool speaks) {
    if (speaker.portrait) speaker.portrait->setColor(speaks ? speaker.ownColour : silentColour);
    if (speaker.plate) speaker.plate->setVisible(speaks);
    if (speaker.name) speaker.name->setVisible(speaks);
}

// Shows the speaker as this card. A hero without a card gets the player's own portrait.
void StoryLines::dress(Speaker& speaker, const std::string& cardId) {
    if (!speaker.portrait) return;
    if (speaker.isHero && cardId.empty()) return dressAsPlayer();
    speaker.portrait->setPosition(speaker.cardPlace);
    speaker.portrait->setFlippedX(speaker.isHero);  // all cards face left, but the hero is on the left side
    const CardBase* card = CGameData::getInstance()->getTargetIndexCardBase(cardId);
    if (!card) return;
    if (speaker.name) speaker.name->setString(card->name);
    speaker.portrait->setPicture(card->picture + "_card_cha.png");
}

void StoryLines::dressAsPlayer() {
    const Master* player = CGameData::getInstance()->myMaster;
    hero.portrait->setPosition(0, 0);  // the position in the layout is only right for cards
    hero.portrait->setFlippedX(false);
    hero.portrait->setPicture(player->picture == 0 ? "zhujue_01_1.png" : "zhujue_02_1.png");
    if (hero.name) hero.name->setString(player->name);
}

void StoryLines::fadePortraits(const std::function<void()>& then) {
    constexpr float fadeSeconds = 0.3f;
    for (const Speaker* speaker : {&hero, &counterpart}) {
        if (speaker->portrait) speaker->portrait->runAction(fadeOut(fadeSeconds));
    }
    callAfter(fadeSeconds, then);
}
