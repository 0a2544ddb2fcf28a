#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// One side of a battle, and for the player the account too: level, money, cards and saved teams.
//
// An army is built from card ids: either from the card definitions, as opponents and scripts need it, or
// from the player's own cards with their levels. A battle works on a copy of the player's side, made by the
// copying constructor, so that wounds and bonuses never reach the saved team; `cards` and `teams` are
// shared with that copy.
class Master : public Ref {
public:
    Master();
    explicit Master(Master* source);
    ~Master() override;
    Master* clone();

    // The player's own card of this id; null when he has none.
    CardData* getMyTargetIndexCardBase(const std::string& id);

    // The card ids of an army by slot: always four, "" for an empty slot.
    static std::vector<std::string> slotIds(const Army* army);

    // Those whose card the player has no copy for (any more); of two of a kind the later one goes first.
    std::vector<size_t> slotsWithoutCopy(const std::vector<std::string>& ids);

    // Each empties the army and fills it anew with at most four cards. An empty id, and one that names no
    // card, leaves its slot empty; a missing level is 1.
    void createArmy(const std::vector<std::string>& ids, Army* army, bool isMine);
    void createArmy(const std::vector<std::string>& ids, Army* army, bool isMine,
                    const std::vector<int>& levels);
    void createArmy(const std::vector<std::string>& ids, Army* army);  // from the owned cards
    void createArenaArmy(const std::vector<std::string>& ids, Army* army);

    // Put another army, or other saved teams, in the place of the old ones and free those. While no saved
    // team has the current number, the army that fights stays.
    void setArmy(Army* newArmy);
    void setTeams(const std::vector<Army*>& newTeams);
    void fightWithCurrentTeam();

    std::string uid, name;
    int exp = 0, lv = 0, vipLv = 0, stamina = 0, maxStamina = 0, diamond = 0, coin = 0, pkJeton = 0,
        heroSoul = 0;
    int picture = 1, subpicture = 0;
    std::array<int, 6> nature{};  // by colour: the chance of a surge
    int natureRemain = 0, buyStaminaCnt = 0, topfullExp = 10;
    int curTeamIndex = 0;             // into `teams`
    std::string capital;              // an opponent's; the player's stands in the game state
    int teamIndexLv = 0, cityLv = 0;  // an opponent's flag and main city
    RefVector<CardSprite> cards;
    std::vector<std::string> flags, closeFlags;
    Army* army = nullptr;  // the one that fights; for the player it is the entry of `teams` itself
    std::vector<Army*> teams;
    std::vector<int> cardLevels;  // by slot, for a side made for one fight
    Army* arenaArmy = nullptr;
    Army* cityWarArmy = nullptr;  // who guards the city; whoever replaces it frees the old one

private:
    struct Making;
    void fill(const std::vector<std::string>& ids, Army* army, const Making& making);

    bool sharesTeams = false;  // a copy: the saved teams are its source's
};
