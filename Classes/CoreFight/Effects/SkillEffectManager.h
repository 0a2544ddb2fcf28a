#pragma once

#include <functional>
#include <map>
#include <string>

#include "CoreFight/Skills/SkillData.h"
#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// Moves a card to another place and stops its previous movement, because both would add up.
void sendOut(CardSprite* card, ActionInterval* movement);

// Shakes the screen of the battle, unless the player has switched this off.
void shake(float tenthsOfASecond, float strength);

// The message "cmd_shakealllayer", which `shake` sends to the battle.
struct ShakeCommand : Ref {
    float seconds = 0, strength = 0;
};

// Plays the animations of attacks and skills. Their steps come from the animation table.
class SkillEffectManager : public Node {
public:
    static SkillEffectManager* getInstance();

    void setEffectFatherNode(Node* top, Node* bottom);
    void resetCalculatedData();
    void addTargetCardSprite(CardSprite* card);
    void targetArrayChange();  // starts the next group of targets
    void targetArrayReset();
    CardSprite* getTargetCS(const std::string& key);  // "group_index"
    // Plays the attack or the skill of a card. A skill has no `target`: it hits the targets added above. The
    // animations of cards that are not in `army` are mirrored.
    void createEffect(CardSprite* attacker, CardSprite* target, bool isSkill, Army* army);
    void moveTargetSprite(CardSprite* card, Vec2 place, float seconds);
    void flightEnds(const CardSprite* card);  // call it when the card has come back or left the field
    void createEffectForVs(Skill* slot, CardSprite* attacker, CardSprite* target, bool won, int skillId,
                           CardSprite* borrowed);
    void createSimpleEffect(const std::string& name, Node* parent, Vec2 place);  // plays it once
    void clearEffect();

    int targetGroup = 0, targetIndex = 0;
    WeakPtr<Node> topFatherNode, bottomFatherNode;
    WeakPtr<CardSprite> effectCardSprite;
    std::map<std::string, WeakPtr<CardSprite>> targetCardMap;
    bool isMoveOver = true;   // no card is flying to a target
    float skillStartsIn = 0;  // seconds that the next skill animation waits for the previous one

private:
    SkillEffectManager();
    ~SkillEffectManager() override;
    // Returns a function that starts the step, or null if there is nothing to do later. A flight of the
    // attacker starts during this call. The game state keeps `step` until the program ends.
    std::function<void()> prepare(const SkillEffectData& step, CardSprite* attacker, CardSprite* target,
                                  bool mirrored);
    void endFlight(CardSprite* card);

    WeakPtr<CardSprite> flyingCard;
};
