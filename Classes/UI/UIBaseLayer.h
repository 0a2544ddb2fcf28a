#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

class BoxLayer;

// What every screen is built on: panels that slide in and out, message boxes and award lists above the
// screen, counters that roll to a new amount, the back key, and the door through which a guide comes in.
//
// A screen hands its panels over once (`topShow` and its neighbours) and leaves with `exitLayer`, which
// slides them out and then calls back. Should the server refuse what the callback asks of it, they return.
// What it listens to and what it remembers of its panels ends with it (`onExit`).
//
// Awards that open by themselves wait in one line, `loginAwards`. Whoever has one adds it there; the running
// screen opens the first one when it has a free moment, and only its OK takes it out.
class UIBaseLayer : public Layer {
public:
    UIBaseLayer();
    ~UIBaseLayer() override;

    virtual void BuyStatima(Ref* sender);
    virtual void GoToStore(Ref* sender);
    virtual void UpdeStaminaText(Ref* sender);

    // --- What the screen calls when it is done. An unset callback leaves the old one.
    virtual void ADDUITarget(Callback callback);
    virtual void UICallbackTarget();

    // --- Message boxes and award lists
    virtual void CreateTIPLayer(std::string text);
    virtual void CreateTIPLayer(std::string text, Callback ok, int type, Callback quit);
    virtual void CreateTIPLayer(std::vector<itemMap> items, Callback ok);
    virtual void CreateTIPLayer(std::vector<itemMap> items, std::string title, Callback ok);

    virtual void AcceptGuider(FunctionGuide* guider);

    // --- Panels
    virtual void backEnter(Ref* sender);
    virtual void topShow(Node* node, Vec2 from, Vec2 to, bool animate);
    virtual void downShow(Node* node, Vec2 from, Vec2 to, bool animate);
    virtual void leftShow(Node* node, Vec2 from, Vec2 to);
    virtual void rightShow(Node* node, Vec2 from, Vec2 to);
    virtual void midShow(Node* node);
    virtual void tableViewCellShow(TableView* table, TableViewCell* cell, float extent, bool horizontal,
                                   bool animate);
    virtual void exitLayer(Callback callback);  // gets this screen as sender

    virtual Node* getTopNode() { return m_topNode; }
    virtual void setTopNode(Node* node);
    virtual Node* getDownNode() { return m_downNode; }
    virtual void setDownNode(Node* node);
    virtual Node* getRightNode() { return m_rightNode; }
    virtual void setRightNode(Node* node);
    virtual Node* getLeftNode() { return m_leftNode; }
    virtual void setLeftNode(Node* node);
    virtual Node* getMidNode() { return m_midNode; }
    virtual void setMidNode(Node* node);
    virtual TableView* getTableNode() { return m_tableNode; }
    virtual void setTableNode(TableView* table);

    void onEnterTransitionDidFinish() override;
    void onExit() override;
    virtual void onKeyReleased(int keyCode, Event* event);

    void addKeyboard();
    void exitGame(Ref* sender);
    void quitExitGame(Ref* sender);
    void addBntCallback(Ref* sender);  // tags: 0 ShopTab::Gold, 1 ShopTab::Diamonds, 2 stamina
    void loginAwardShow(float);
    void followDay(float);  // at midnight "cmd_newday" tells whoever shows what is there once a day
    void showDailyTask(Ref* sender);
    void initBaseData();
    void AddEncryptionResource(const std::string& name);

    // --- Counters
    void setMoneyText(Text* text);
    void setDiamondText(Text* text);
    void setHeroSoulText(Text* text);
    void updateMDH(float);
    void updateTextNum(float);

    // --- Drawing
    RichText* createRichText(const std::string& text, Size size, bool plainStyle, int fontSize,
                             Color3B color);
    RichText* createRichTextNew(const std::string& json, Size size, int fontSize);
    std::vector<std::string> split(const std::string& text, const std::string& separator);
    void setMultiLanguageForText(Layout* layout, const std::string& widget, const std::string& key);
    void nodeColorToGrey(Node* node);
    void shaderColor(Node* node, Color3B color);
    void fadeInAction(Node* node, float seconds);
    void fadeOutAction(Node* node, float seconds);
    Node* bgActNodeCreate(const std::string& layoutFile, bool withEffects);
    ActionInterval* effectTipClose(ActionInstant* done);

protected:
    // While this is true no award opens: something lies over the screen, or it shows a gain of its own.
    virtual bool isShowingGain() const;

    // --- For a screen that leaves or returns in its own way
    // Remembers where the panel stands, should it have to come back; returns it.
    Node* departing(Node* panel);
    void holdTouches();  // until the panels are back

    Callback m_exitCallback;
    Vec2 m_topPos, m_downPos, m_rightPos, m_leftPos;  // where the panels wait outside the screen
    bool m_isExiting = false;
    bool m_isCellShown = false;  // set, no row of a table slides in any more

private:
    // What a counter shows, against what the player has.
    struct Currency {
        WeakPtr<Text>& text;
        int& shown;
        int owned;
        double risingFactor;
        bool isOff() const { return text && shown != owned; }
    };
    // Something that is on its way, and where it belongs.
    struct Placed {
        WeakPtr<Node> node;
        Vec2 place;
    };
    std::array<Currency, 3> currencies();
    void bindCurrency(size_t which, Text* text);
    void fitCounters();
    Vec2 placeInRow(Node* content);
    void returnPanels(Ref*);
    void releaseTouches();

    Callback m_uiCallback;
    WeakPtr<Node> m_exitCover;
    WeakPtr<Node> m_topNode, m_downNode, m_rightNode, m_leftNode, m_midNode;
    WeakPtr<TableView> m_tableNode;
    WeakPtr<BoxLayer> m_leaveBox;    // asks whether to leave the game
    std::vector<Placed> m_departed;  // by the last exit
    std::vector<Placed> m_rows;      // what slides in with the first rows
    WeakPtr<Text> m_moneyText, m_diamondText, m_heroSoulText;
    int m_shownMoney = 0, m_shownDiamond = 0, m_shownHeroSoul = 0;
    bool m_isCounting = false;
    int m_tickCount = 0;
};

// Skeletal animations by their short name, added to the parent; null when there is none of that name.
Spine* CREATE_COMMON_SPINE(const std::string& name, Node* parent, bool additive, Vec2 anchor);
Spine* CREATE_CARD_SPINE(const std::string& name, Node* parent, Vec2 anchor);
