#pragma once

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "engine/draw/Sprite.h"

// One gem of the board: its cell, its colour and the marks that the board, the skills and the scripts put on
// it. Colours: 0 to 5 charge cards, 6 makes them strike.
class SushiSprite : public Sprite {
public:
    static SushiSprite* create(int row, int col, int colour);  // -1: the next colour of the source
    static float getContentWidth();                            // edge of a cell
    SushiSprite();
    ~SushiSprite() override;

    void initEffect();
    void updateIMG();  // after a change of colour or lock
    void TipEffectcy();
    void TipStop();
    int getCellIndex() { return row * 8 + col; }
    void SetSushiSpriteCell(int cell);
    Vec2 getPointOfPan() { return Vec2(float(col), float(row)); }
    void ChangeBallEffectcy(int from, int to);

    int getRow() { return row; }
    void setRow(int value) { row = value; }
    int getCol() { return col; }
    void setCol(int value) { col = value; }
    int getImgIndex() { return imgIndex; }
    void setImgIndex(int value);
    int getSwapTag() { return swapTag; }
    void setSwapTag(int value) { swapTag = value; }
    bool getIsNeedRemove() { return isNeedRemove; }
    void setIsNeedRemove(bool on) { isNeedRemove = on; }
    bool getIsExplode() { return isExplode; }
    void setIsExplode(bool on) { isExplode = on; }
    bool getIgnoreCheck() { return ignoreCheck; }
    void setIgnoreCheck(bool on) { ignoreCheck = on; }
    DisplayMode getDisplayMode() { return displayMode; }
    void setDisplayMode(DisplayMode mode) { displayMode = mode; }

    int row = 0, col = 0, imgIndex = 0;
    bool isNeedRemove = false, isExplode = false, ignoreCheck = false;
    bool isClearing = false;      // its clear animation runs: it is told of no second time
    bool isHeld = false;          // marked for good: it goes when the other device of a duel has spoken
    bool isLock = false;          // dark, and not to be picked
    bool isCountable = true;      // counts when it is cleared
    bool isReducedTally = false;  // its pass counts less
    RefPtr<ActionInterval> pulseAction;
    int swapTag = 0;
    DisplayMode displayMode = GemMode::Plain;
};
