#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// One side of a battle. For the player it is also the account, with its level, money, cards and saved teams.
//
// An army is built from card ids, either from the card table (opponents and scripted battles) or from the
// player's own cards with their levels. A battle copies the player's `Master` and fights with a fresh army,
// so that wounds and bonuses do not reach the saved team.
class Master : public Ref {
public:
    Master();
    ~Master() override;
    // Copies `source`, and builds new armies from its current team and the cards drafted in the arena. If the
    // game state has a `specialMaster`, the copy fights with its team instead.
    explicit Master(Master* source);
    Master* clone();

    // The player's own card with this id, or null.
    CardData* getMyTargetIndexCardBase(const std::string& id);

    // Returns the card ids of an army by slot, with "" for an empty slot.
    static std::vector<std::string> slotIds(const Army* army);

    // Returns the slots that the player cannot fill, because `ids` contains a card more often than the player
    // owns it. Earlier slots get the player's copies first.
    std::vector<size_t> slotsWithoutCopy(const std::vector<std::string>& ids);

    // These functions replace all cards of `army`. A slot stays empty if its id is empty or unknown. Unless
    // noted otherwise, the cards come from the card table. `isOwnSide` is true for the player's side of the
    // field. A missing level counts as 1.
    void createArmy(const std::vector<std::string>& ids, Army* army, bool isOwnSide);
    void createArmy(const std::vector<std::string>& ids, Army* army, bool isOwnSide,
                    const std::vector<int>& levels);
    void createArmy(const std::vector<std::string>& ids, Army* army);  // from the player's own cards
    void createArenaArmy(const std::vector<std::string>& ids, Army* army);

    void setArmy(RefPtr<Army> newArmy);
    void setTeams(std::vector<RefPtr<Army>> newTeams);  // also calls `fightWithCurrentTeam`
    // Makes the team at `curTeamIndex` the `army`. Does nothing if the index is invalid.
    void fightWithCurrentTeam();

    std::string uid, name;
    int exp = 0, lv = 0, vipLv = 0, stamina = 0, maxStamina = 0, diamond = 0, coin = 0, pkJeton = 0,
        heroSoul = 0;
    int picture = 1, subpicture = 0;
    std::array<int, 6> nature{};  // elemental mastery by gem colour; raises the chance of a surge
    int natureRemain = 0;         // points of mastery that are not assigned to a colour yet
    int buyStaminaCnt = 0, topfullExp = 10;
    int curTeamIndex = 0;  // into `teams`

    // Only for opponents; the player's own cities are in the game state
    std::string capital;
    int cityLv = 0;       // level of the capital
    int teamIndexLv = 0;  // level of the army flag

    RefVector<CardSprite> cards;
    std::vector<std::string> flags, closeFlags;
    RefPtr<Army> army;  // the army for the next battle; usually one of `teams`
    std::vector<RefPtr<Army>> teams;
    std::vector<int> cardLevels;  // of `army` by slot, if a room or lesson lends the team
    RefPtr<Army> arenaArmy;
    RefPtr<Army> cityWarArmy;  // guards the player's city

private:
    Master(const Master&) = default;

    enum class CardSource { Table, OwnCards };
    struct Recipe;
    void fill(Army* army, const std::vector<std::string>& ids, const Recipe& recipe);
    CardSprite* createCard(const std::string& id, int slot, const Recipe& recipe);
};
