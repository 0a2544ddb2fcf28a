#pragma once

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "engine/draw/Sprite.h"

// A gem of the board ("sushi" in old names), with its cell, its colour (a `GemColour`) and marks that the
// board, skills and scripts set.
class SushiSprite : public Sprite {
public:
    static SushiSprite* create(int row, int col, int colour);  // -1: the next colour of `RanSeedArray`
    static float getContentWidth();                            // the width and height of a cell
    SushiSprite();
    ~SushiSprite() override;

    void initEffect();   // creates the hint animation
    void updateIMG();    // call it after changing the colour or the lock
    void TipEffectcy();  // starts the hint animation
    void TipStop();
    void land();  // shows the gem's landing, without an action, because the board waits for gems with actions
    int getCellIndex() { return row * 8 + col; }
    void SetSushiSpriteCell(int cell);
    void ChangeBallEffectcy(int from, int to);  // shows a change of colour

    int getRow() { return row; }
    void setRow(int value) { row = value; }
    int getCol() { return col; }
    void setCol(int value) { col = value; }
    int getImgIndex() { return imgIndex; }
    void setImgIndex(int value);
    bool getIsNeedRemove() { return isNeedRemove; }
    void setIsNeedRemove(bool on) { isNeedRemove = on; }
    bool getIsExplode() { return isExplode; }
    void setIsExplode(bool on) { isExplode = on; }
    bool getIgnoreCheck() { return ignoreCheck; }
    void setIgnoreCheck(bool on) { ignoreCheck = on; }
    DisplayMode getDisplayMode() { return displayMode; }
    void setDisplayMode(DisplayMode mode) { displayMode = mode; }

    int row = 0, col = 0, imgIndex = 0;
    bool isNeedRemove = false;    // marked; the next removal clears it
    bool isExplode = false;       // vanishes in an explosion
    bool ignoreCheck = false;     // takes no part in runs
    bool isClearing = false;      // already counted; its animation is running
    bool isHeld = false;          // cannot be unmarked; waits for the opponent's device before it is cleared
    bool isLock = false;          // dark, cannot be picked
    bool isCountable = true;      // gives energy when it is cleared
    bool isReducedTally = false;  // reduces the energy from all gems cleared at the same time
    DisplayMode displayMode = GemMode::Plain;
    RefPtr<ActionInterval> pulseAction;  // the hint animation

    // --- For apps that use the game as a library
    Vec2 getPointOfPan() { return Vec2(float(col), float(row)); }
    int getSwapTag() { return swapTag; }
    void setSwapTag(int value) { swapTag = value; }
    int swapTag = 0;  // free for any use

protected:
    void animate(float seconds) override;
    void visit(Renderer&, const DrawState& parentState) override;

private:
    float secondsSinceLanding = 0;
};
