#pragma once

#include <array>
#include <string>

#include "Forward.h"
#include "Prelude.h"

// The mask that guides put over a screen. It darkens everything except for the control that the player should
// use, decides which touches reach the screen, and shows the guide's hands and speech.
//
// The mask is not a node. It creates its nodes on the screen that it is attached to. Because it outlives the
// screens, the guides and the scripted battles also store their current step here.
class MaskLayer {
public:
    static MaskLayer* getInstance();

    void AttachMaskLayer(Node* host);
    void DetachMaskLayer();
    void SetTouchArea(Vec2 stencilPos, Rect area, bool eat);
    void cutHoles();  // for the shapes in `highlights`
    void SetCurrentStep(int step);
    void SetMaskLayerZorder(int z);
    void SetMaskSwallowTouches(bool swallow);
    void MaskColorVisble(bool visible);
    void setCanClick(bool on);
    void MaskUITarget(Callback callback);
    void MaskCallbackTarget();                 // starts the guide's next step
    void forget(const FunctionGuide* guider);  // stops calling this guide
    void reset();                              // resets all members; called before a login
    void dropScriptedTeam();  // call this after a scripted battle, or the next battle ends as if scripted

    // --- The story box, where two speakers talk
    void AttachDialogue();
    void DetachDialogue();
    void SetDialogueVec(Vec2 position);
    void SetDialogueContent(const std::string& text, const std::string& leftCardId,
                            const std::string& rightCardId);

    // --- The guide's box or speech bubble
    void SetDialogueContentForType(const std::string& spec);
    void SetDialogueContentNew(const std::string& text, const std::string& left, const std::string& right);
    void SetDialogueContentNewForAirCell(const std::string& text, const std::string& left,
                                         const std::string& right);
    void SetDialogueVecNew(Vec2 position);
    void DetachDialogueNew();

    // --- Hands
    void AttachMoveHand(Vec2 start, Vec2 offset, float seconds);
    void AttachLongMoveHand(Vec2 start, Vec2 offset, float seconds);
    void DetachMoveHand();
    void AttachClickHand(Vec2 position);
    void DetachClickHand();

    int guideStep = 0;              // the next step of the current guide
    int currentStep = -1;           // the last step that a tap outside `touchRect` has started
    int battleGuideCounter = 0;     // the number of correct moves in the current puzzle
    bool dropHookArmed = false;     // the next new gem notifies the guide when it has landed
    RefPtr<Master> tutorialMaster;  // the player's side in a scripted battle

    RefVector<Node> highlights;  // the shapes of the holes in the dark layer
    bool canClick = false;
    bool eatOutsideTouches = false;  // if false, a tap outside `touchRect` starts the next step
    Rect touchRect;                  // touches in this area reach the screen
    Callback stepCallback;
    WeakPtr<Node> maskRoot, stencil;
    WeakPtr<ColorLayer> dimLayer;
    WeakPtr<ClippingNode> clipper;
    WeakPtr<TouchListener> touchListener;
    WeakPtr<Spine> moveHand, clickHand, clickWave;
    Vec2 dragFrom, dragTo;  // where `moveHand` starts and ends

    WeakPtr<Node> storyDialogue;
    WeakPtr<Text> storyText;
    WeakPtr<ImageView> storyBackground;
    struct Speaker {
        WeakPtr<ImageView> portrait, plate;
        WeakPtr<Text> name;
        Vec2 entrance;  // where the portrait starts to slide in, relative to `home`
        Vec2 home{};
        bool isOnStage = false;  // the portrait has slid in
    };
    std::array<Speaker, 2> speakers;  // left, right

    WeakPtr<Node> guideDialogue;
    WeakPtr<ImageView> guidePortrait;
    WeakPtr<Text> guideText;
    bool guideSpeakerRight = true;
    bool guideBubbleShown = false;

private:
    void addDarkLayer();
    void addTouchListener();
    bool blocksTouchAt(Vec2 place) const;
    bool handleTouch(Vec2 place);  // returns true if the touch must not reach the screen

    void showSpeaker(Speaker& speaker, const std::string& cardId);
    void slideIn(Speaker& speaker);
    void showWords(const Speaker& speaker, int opacity);

    enum class Speech { Box, Bubble };
    bool openSpeech(Speech kind, const std::string& text, const std::string& left, const std::string& right);
    void setSpeech(std::string text);

    enum class DragStyle { Short, Long };  // the hand's animation is slower in a long drag
    void drag(Vec2 start, Vec2 offset, float seconds, DragStyle style);

    MaskLayer();
    ~MaskLayer();
};
