#pragma once

#include <array>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// The draft of an arena run: four times three cards are dealt, and one of each three joins the team at the
// left. The server hears of every pick; the card flies when it has agreed.
//
// The game state's step counts on with the answer, this screen's own when the card has landed.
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
    enum { none = -1, back = 3 };

    void initCsb();
    void addBanner(Node* ground);
    void addTeam(Node* ground);
    void setListen();
    void getAllCard();
    void getNowCard();
    const Cards& offered() const;  // the turn on show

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
    std::array<RefPtr<CardSprite>, turns> team;  // who can be looked at
    std::vector<WeakPtr<Node>> faces, buttons;
    int step = 0;
    int pending = none;  // the offer that was asked for, until its card has landed
};
