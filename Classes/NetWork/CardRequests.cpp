// Requests that summon, upgrade, release and draw cards, and that save teams. Most replies only change the
// player's data, so they have no function here (see `RequestKinds.cpp`).
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "engine/base/NotificationCenter.h"

// --- Cards

void RequestData::send_callCard(const std::string& id) {
    send(RequestKind::SummonCard, fromPlayer().add("card_id", id));
}

void RequestData::send_carflevelup(const std::string& id, int levels) {
    send(RequestKind::UpgradeCard, fromPlayer().add("card_id", id).add("lv_num", levels));
}

// Releases spare copies of a card, or of all cards. `type` is "dismiss_one", "keep_one" or "all_keep_one".
void RequestData::send_descompeCard(const std::string& type, const std::string& id) {
    send(RequestKind::DismissCard, fromPlayer().add("dismiss_type", type).add("card_id", id));
}

// Reports that the player has looked at a new card.
void RequestData::send_checkCardNew(const std::string& cardId) {
    send(RequestKind::CardOffNew, fromPlayer().add("card_id", cardId));
}

void RequestData::pare_checkCardNewBack(Json json) {
    const bool wasNew = bool(json);
    if (wasNew) post("Updatecardnew");
}

// --- Teams

void RequestData::send_newArmflag(int teamIndex, const std::string& flagId,
                                  const std::vector<std::string>& cardIds) {
    CGameData* game = CGameData::getInstance();
    // If a challenge room prescribes the team on the screen, save the player's own team instead.
    const bool isPrescribed = game->specialMaster;
    const auto ownTeam = isPrescribed ? Master::slotIds(game->myMaster->army) : teamSlots(cardIds);
    send(RequestKind::SetTeam,
         fromPlayer().addList("new_team", ownTeam).add("team_index", teamIndex).add("buff_city", flagId));
}

// --- Packs. There are two types, "coin" and "diamond".

// Opens a pack that the player has.
void RequestData::send_DrawCards(const std::string& coinOrDiamond) {
    send(RequestKind::Gacha, fromPlayer().add("gacha_type", coinOrDiamond));
}

// Posts the message even if no card has been drawn, because it unlocks the screen.
void RequestData::pare_GetGacha(Json json) {
    auto& cards = CGameData::getInstance()->gachaCards;
    cards.clear();
    json.get("get_cards", cards);
    post("UpdataDrawCards");
}

// Buys a pack without opening it.
void RequestData::send_DrawCardsBag(const std::string& coinOrDiamond) {
    send(RequestKind::BuyGachaItem, fromPlayer().add("gacha_type", coinOrDiamond));
}

void RequestData::takeGachaItem(Json) {
    post("UpdataDrawCardsitems", TextObject::create("GETCARDBAG"));  // the game itself ignores the text
}
