/*
 * Looks up pictures and words for rewards, cards and skills in the game data. `showItem` combines
 * these lookups to fill one numbered group of widgets in a layout.
 */
#include "UI/Helpers/Items.h"

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/Helpers/Widgets.h"
#include "engine/base/Format.h"
#include "engine/ui/ImageView.h"

std::string portraitOfPlayer(const char* pattern, int picture) {
    const long number = picture + 1L;  // the files are numbered from 1
    return format(pattern, number);
}

std::string pictureOf(const itemMap& item) {
    auto* game = CGameData::getInstance();
    if (item.kind == "exp") return "task_level.png";
    if (item.kind != "card") return game->getImageFromName(item).name;
    const CardBase* card = game->getCardBaseById(item.name);
    // For a card, `item.name` holds the card's id. An id without a card falls back to
    // "1_card_head.png".
    return format("%s_card_head.png", card ? card->picture : "1");
}

std::string cardIdOf(int number) {
    return format("%d_card", number);
}

bool isCard(const std::string& id) {
    return id.find("card") != std::string::npos;
}

std::string favourWords(int skill) {
    const auto& wins = CGameData::getInstance()->favourWins;
    // Skills count from 1, so skill 1 reads `wins[0]`. With three entries, skills 1 to 3 get a
    // text, while 0 and 4 give "" and never reach the index.
    const bool needsWins = skill > 0 && skill <= static_cast<int>(wins.size());
    return needsWins ? format(translated("Opens after %d won battles"), wins[static_cast<size_t>(skill) - 1])
                     : "";
}

void showItem(Node* root, const itemMap& item, int place) {
    const std::string number = std::to_string(place);
    if (auto* icon = find<ImageView>(root, "Image_JL" + number)) icon->setPicture(pictureOf(item));
    setText(root, "Text_JL" + number, std::to_string(item.count));
    const std::string nameWidget = "Text_MC" + number;
    // Some layouts only have a picture and the quantity.
    const bool hasName = findIfAny(root, nameWidget) != nullptr;
    // `setText` logs a missing widget, so it is only called once the name widget is known to
    // exist.
    if (hasName) setText(root, nameWidget, CGameData::getInstance()->getNameFromItemMap(item));
}
