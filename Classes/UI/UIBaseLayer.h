#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "UI/Helpers/Spines.h"
#include "engine/scene/Layer.h"

class BoxLayer;

constexpr int messageBoxZ = 2000000;  // above everything else on a screen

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
    void initBaseData();  // forgets all panels and texts that were passed to this screen

    // --- Stamina and shop
    virtual void BuyStatima(Ref*);  // buys stamina, or offers diamonds if the player has too few
    virtual void GoToStore(Ref*);   // opens the page of the shop that sells diamonds
    // Called after a purchase of stamina; overridden by screens that display it.
    virtual void UpdeStaminaText(Ref*);
    enum BuyButton { BuyGold, BuyDiamonds, BuyStamina };
    void addBntCallback(Ref* button);  // handles a click on a button whose tag is a `BuyButton`
    // Turns a widget below `root` into a button with this purchase as its tag. It makes no sound when
    // clicked.
    void bindBuyButton(Node* root, const std::string& name, BuyButton purchase);

    // --- The callback for the owner of this screen or pop-up
    virtual void ADDUITarget(Callback callback);  // sets the callback, unless the new one is empty
    virtual void UICallbackTarget();              // runs the callback

    // --- Message boxes and lists of rewards
    virtual void CreateTIPLayer(std::string text);  // a short message that disappears by itself
    // A message box with buttons. `type` is a `TIPLayer::Type`.
    virtual void CreateTIPLayer(std::string text, Callback ok, int type, Callback quit = {});
    // Celebrates rewards that the player has received. If `items` is empty, no list opens.
    virtual void CreateTIPLayer(std::vector<itemMap> items, Callback ok = {});
    // Shows rewards under a title, without the celebration. If `items` is empty, no list opens.
    virtual void CreateTIPLayer(std::vector<itemMap> items, std::string title, Callback ok);

    // Receives the guide that explains this screen. Screens override this function to start the guide.
    virtual void AcceptGuider(FunctionGuide* guider);

    // --- Panels
    // These slide a panel in from `from`, a position outside the screen. Later, `exitLayer` moves the panel
    // back there. If `animate` is false, the panel does not slide in, but `exitLayer` still slides it out.
    virtual void topShow(Node* node, Vec2 from, Vec2 to, bool animate = true);
    virtual void downShow(Node* node, Vec2 from, Vec2 to, bool animate = true);
    virtual void leftShow(Node* node, Vec2 from, Vec2 to);
    virtual void rightShow(Node* node, Vec2 from, Vec2 to);
    virtual void midShow(Node* node);  // fades in
    // Slides in a top bar from above. `place` is its final position in its parent.
    void dropTopBar(Node* bar, Vec2 place = {0, 750});
    // `slideInRow` slides in the first rows of a vertical list, `slideInColumn` the first columns of a
    // horizontal one. Call the matching function at the end of `tableCellAtIndex`.
    void slideInRow(TableView* list, TableViewCell* row, float height);
    void slideInColumn(TableView* list, TableViewCell* column, float width);
    // Slides in a cell of a vertical or horizontal list. `extent` is the height of a row or the width of a
    // column.
    virtual void tableViewCellShow(TableView* table, TableViewCell* cell, float extent, bool horizontal,
                                   bool animate);
    virtual void exitLayer(Callback callback);  // the callback receives this screen as its sender
    virtual void backEnter(Ref*);               // slides all panels in again

    virtual Node* getTopNode() { return m_topNode; }
    virtual void setTopNode(Node* node) { m_topNode = node; }
    virtual Node* getDownNode() { return m_downNode; }
    virtual void setDownNode(Node* node) { m_downNode = node; }
    virtual Node* getRightNode() { return m_rightNode; }
    virtual void setRightNode(Node* node) { m_rightNode = node; }
    virtual Node* getLeftNode() { return m_leftNode; }
    virtual void setLeftNode(Node* node) { m_leftNode = node; }
    virtual Node* getMidNode() { return m_midNode; }
    virtual void setMidNode(Node* node) { m_midNode = node; }
    virtual TableView* getTableNode() { return m_tableNode; }
    virtual void setTableNode(TableView* table);

    void onEnterTransitionDidFinish() override;
    void onExit() override;
    virtual void onKeyReleased(int keyCode, Event* event);

    void addKeyboard();          // the back key then asks whether to quit the game
    void exitGame(Ref*);         // the player wants to quit
    void quitExitGame(Ref*);     // the player wants to stay
    void loginAwardShow(float);  // opens the next waiting reward, if the screen is free
    void followDay(float);       // posts "cmd_newday" at midnight
    void showDailyTask(Ref*);    // reminds the player of the tasks in `CGameData::remindTaskList`
    void AddEncryptionResource(const std::string&) {}  // does nothing

    // --- Amounts that count up and down
    void setMoneyText(Text* text);  // shows the player's gold in this text from now on
    void setDiamondText(Text* text);
    void setHeroSoulText(Text* text);
    void updateMDH(float);      // starts and stops the animation that counts up or down to a new amount
    void updateTextNum(float);  // shows the next step of this animation

    // --- Drawing
    // Builds a text from segments that are separated by "#". A segment is a text, the style of the text
    // before it, or the file name of a picture: "5#255,0,0,24# gold #icon.png". `fontSize` and `color` are
    // for texts without a style. If `plainStyle` is true, they are for all texts.
    RichText* createRichText(const std::string& text, Size size, bool plainStyle, int fontSize,
                             Color3B color);
    RichText* createRichTextNew(const std::string& json, Size size, int fontSize);  // see `RichData`
    std::vector<std::string> split(const std::string& text, const std::string& separator);
    void setMultiLanguageForText(Layout* layout, const std::string& widget, const std::string& key);
    void nodeColorToGrey(Node* node);                    // greys out all pictures below the node
    void shaderColor(Node* node, Color3B color);         // colours everything below the node
    void fadeInAction(Node* node, float seconds);        // fades in everything below the node
    void fadeOutAction(Node* node, float seconds);       // fades out the node and everything below it
    Node* addBackground(const std::string& layoutFile);  // with moving pictures, embers and glowing eyes
    // Creates this background without adding it to the screen. The effects are the embers and the eyes.
    Node* bgActNodeCreate(const std::string& layoutFile, bool withEffects);
    // Plays the light effects for a pop-up that closes. Returns the action that closes it and then runs
    // `done`; the caller has to start this action.
    ActionInterval* effectTipClose(ActionInstant* done);

protected:
    // True while rewards must not open automatically: by default, while anything covers the screen. Screens
    // override this function to finish their own animations first.
    virtual bool delaysRewards() const;

    // --- For `exitLayer`. Screens with other movable parts override `slidePanelsOut`.
    virtual float slidePanelsOut();                                  // returns how many seconds this takes
    void slideOutBar(Node* bar, Vec2 outside);                       // at the top or at the bottom
    void slideOutSidePanel(Node* panel, Vec2 outside, Vec2 windUp);  // first moves by `windUp`

    Vec2 m_topPos, m_downPos, m_rightPos, m_leftPos;  // positions of the panels outside the screen
    bool m_isExiting = false;                         // the panels are sliding out
    bool m_isCellShown = false;  // the first rows have slid in; later rows appear without sliding

private:
    // An amount that the player owns, and the text that displays it.
    struct Currency {
        WeakPtr<Text>& text;
        int& shown;  // the displayed amount, or the start value while the text is counting
        int owned;
        double risingFactor;  // the fraction of the difference that each step adds
        bool isOutdated() const { return text && shown != owned; }
    };
    // A node that is moving, and its position at rest.
    struct Placed {
        WeakPtr<Node> node;
        Vec2 place;
    };
    // A panel that has slid out. It has faded out, too, either alone or with everything below it.
    struct Departed {
        WeakPtr<Node> panel;
        Vec2 place;  // its position on the screen
        bool haveChildrenFaded;
    };
    std::array<Currency, 3> currencies();
    void bindCurrency(Currency currency, Text* text);
    void fitCounters();
    void offerStamina();
    void refuseStamina();
    void askToQuit();
    void slideInContent(TableViewCell* cell, bool isColumn);
    Vec2 placeInRow(Node* content);
    void fadeOutPanel(Node* panel);
    float fadeOutList(TableView* list);
    void returnPanels(Ref*);
    void blockTouches();
    void releaseTouches();

    Callback m_uiCallback;
    Callback m_exitCallback;  // runs when the panels are outside the screen
    WeakPtr<Node> m_exitCover;
    WeakPtr<Node> m_topNode, m_downNode, m_rightNode, m_leftNode, m_midNode;
    WeakPtr<TableView> m_tableNode;
    WeakPtr<BoxLayer> m_leaveBox;      // asks whether the player wants to quit the game
    std::vector<Departed> m_departed;  // the panels that the last `exitLayer` moved out
    std::vector<Placed> m_rows;        // the contents of the rows that slide in
    WeakPtr<Text> m_moneyText, m_diamondText, m_heroSoulText;
    int m_shownMoney = 0, m_shownDiamond = 0, m_shownHeroSoul = 0;
    bool m_isCounting = false;
    int m_tickCount = 0;  // how many steps of the counting animation have been shown
};
