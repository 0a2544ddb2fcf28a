#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

class BoxLayer;

// The base class of all screens and pop-ups. It slides panels in and out, opens message boxes and lists of
// rewards, counts amounts of money up and down, and handles the back key.
//
// A screen passes each panel to `topShow`, `downShow`, `leftShow`, `rightShow` or `midShow`. To leave, it
// calls `exitLayer`, which slides the panels out and then runs a callback. If the callback sends a request
// and the server refuses it, the panels slide back in.
//
// Some rewards open automatically, for example after the login. They wait in `CGameData::loginAwards`, and
// the current screen opens the first one as soon as nothing covers the screen. A reward stays in the list
// until the player has confirmed it.
class UIBaseLayer : public Layer {
public:
    UIBaseLayer();
    ~UIBaseLayer() override;

    virtual void BuyStatima(Ref* sender);
    virtual void GoToStore(Ref* sender);
    virtual void UpdeStaminaText(Ref* sender);

    // --- The callback for the owner of this screen or pop-up
    virtual void ADDUITarget(Callback callback);  // ignores an empty callback
    virtual void UICallbackTarget();              // calls it

    // --- Message boxes and lists of rewards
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
    virtual void exitLayer(Callback callback);  // the callback receives this screen as its sender
    // Slides in a bar that belongs at the top of the screen or, in a layout, at `place`.
    void dropTopBar(Node* bar, Vec2 place = {0, 750});
    // The same as `tableViewCellShow` for vertical and for horizontal lists. End `tableCellAtIndex` with
    // them.
    void slideInRow(TableView* list, TableViewCell* row, float height);
    void slideInColumn(TableView* list, TableViewCell* column, float width);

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
    enum BuyButton { BuyGold, BuyDiamonds, BuyStamina };  // the button's tag
    void addBntCallback(Ref* sender);                     // handles a `BuyButton`
    void loginAwardShow(float);
    void followDay(float);  // posts "cmd_newday" at midnight
    void showDailyTask(Ref* sender);
    void initBaseData();
    void AddEncryptionResource(const std::string& name);

    // --- Amounts that count up and down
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
    Node* addBackground(const std::string& layoutFile);  // with moving pictures, embers and glowing eyes
    ActionInterval* effectTipClose(ActionInstant* done);

protected:
    // While this is true, no reward opens automatically. By default, this is the case if something covers the
    // screen. Screens override it to finish their own animations first.
    virtual bool isShowingGain() const;

    // --- For screens that override `exitLayer`
    Node* departing(Node* panel);  // stores where the panel was, for the way back; returns the panel
    void holdTouches();            // blocks all touches until the panels are back

    Callback m_exitCallback;
    Vec2 m_topPos, m_downPos, m_rightPos, m_leftPos;  // of the panels when they are outside the screen
    bool m_isExiting = false;
    bool m_isCellShown = false;  // the rows of the table have slid in

private:
    // A text that counts from the amount it shows to the amount that the player owns.
    struct Currency {
        WeakPtr<Text>& text;
        int& shown;
        int owned;
        double risingFactor;
        bool isOutdated() const { return text && shown != owned; }
    };
    // A node that is moving, and its position at rest.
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
    WeakPtr<BoxLayer> m_leaveBox;    // asks whether to quit the game
    std::vector<Placed> m_departed;  // the panels that the last `exitLayer` moved out
    std::vector<Placed> m_rows;      // the contents of the rows that slide in
    WeakPtr<Text> m_moneyText, m_diamondText, m_heroSoulText;
    int m_shownMoney = 0, m_shownDiamond = 0, m_shownHeroSoul = 0;
    bool m_isCounting = false;
    int m_tickCount = 0;
};

// Add a skeletal animation to the parent. If there is no animation with this name, they return null.
Spine* CREATE_COMMON_SPINE(const std::string& name, Node* parent, bool additive, Vec2 anchor);
Spine* CREATE_CARD_SPINE(const std::string& name, Node* parent, Vec2 anchor);
