#pragma once

#include <array>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// The draft of an arena run. In each of four turns, the player picks one of three cards, which joins the team
// on the left. Every pick is a request to the server, and the card flies to the team after the reply.
//
// `CGameData::arenaStep` changes with the reply. This screen's `step` changes only when the card has reached
// the team.
class pvpArenaArmLayer : public UIBaseLayer {
public:
    static constexpr size_t turns = 4, offers = 3;

    static pvpArenaArmLayer* create();
    ~pvpArenaArmLayer() override;
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;
    void backEnter(Ref* sender) override;
    void exitLayer(Callback callback) override;

private:
    using Cards = std::vector<RefPtr<CardSprite>>;
    enum { none = -1, back = offers };  // tags of buttons; 0 to 2 pick an offered card

    void initCsb();
    void addBanner(Node* ground);
    void addTeam(Node* ground);
    void setListen();
    void getAllCard();
    void getNowCard();
    const Cards& offered() const;  // the cards of the current turn

    void deal();
    bool isDealing() const;
    Node* cardShow(CardSprite* card) const;
    void showTurn();
    void showBanner();

    void menuCallback(Ref* sender);
    void cardUpArmAndupdate(CardSprite* card);
    void refused(Ref*);
    void cardAction(Ref*);
    void dissolveOffers();
    void fly(CardSprite* card, size_t turn);
    void land(CardSprite* card, size_t turn);
    void playEffect(const std::string& name, Vec2 place, float scale = 1);

    void judgeHasOk();
    void exitToArm(Ref*);
    void exitCb(Ref*);
    void touchEnded(Vec2 place);
    void openCard(const CardSprite* card);

    WeakPtr<Node> banner;
    Vec2 bannerPlace, teamPlace;
    std::array<WeakPtr<Node>, offers> offerSlots;
    std::array<Vec2, offers> offerPlaces;
    std::array<WeakPtr<Node>, turns> teamSlots;
    std::vector<Cards> pool;
    std::array<RefPtr<CardSprite>, turns> team;  // the picked cards
    std::vector<WeakPtr<Node>> faces, buttons;
    int step = 0;
    int pending = none;  // the index of the picked card, until it has reached the team
};
