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

// Shakes the screen of the battle, unless the player has switched this off. Sends "cmd_shakealllayer" with a
// pointer to a `Vec2` that contains both numbers.
void shake(float tenthsOfASecond, float strength);

// Plays the animations of attacks and skills. Their steps come from the animation table.
//
// While the rows of a skill run, they add the cards that they hit to the targets. Then the battle darkens the
// field and calls `createEffect`, and at the end of the animation, it calls `resetCalculatedData`.
class SkillEffectManager : public Node {
public:
    static SkillEffectManager* getInstance();

    void setEffectFatherNode(Node* top, Node* bottom);
    void resetCalculatedData();  // forgets all targets
    void addTargetCardSprite(CardSprite* card);
    void targetArrayChange();  // the next row of the skill starts a new group of targets
    void targetArrayReset();
    CardSprite* getTargetCS(const std::string& key);  // "group_index"
    // Plays the attack or the skill of a card. A skill has no `target`: it hits the targets added above. The
    // animations of cards that are not in `ownArmy`, the army of the player, are mirrored.
    void createEffect(CardSprite* attacker, CardSprite* target, bool isSkill, Army* ownArmy);
    void moveTargetSprite(CardSprite* card, Vec2 place, float seconds);
    // Lets the battle continue after a flight. Cards that leave the field call this, too, because they may be
    // flying.
    void flightEnds(const CardSprite* card);
    void createEffectForVs(Skill* slot, CardSprite* attacker, CardSprite* target, bool won, int skillId,
                           CardSprite* borrowed);
    void createSimpleEffect(const std::string& name, Node* parent, Vec2 place);  // plays it once
    void clearEffect();

    int targetGroup = 0, targetIndex = 0;
    WeakPtr<Node> topFatherNode, bottomFatherNode;
    WeakPtr<CardSprite> effectCardSprite;
    std::map<std::string, WeakPtr<CardSprite>> targetCardMap;
    bool isMoveOver = true;  // no card is flying to a target; otherwise the battle clears no gems
    // Set by `SkillManage` for the next skill: how many seconds it waits for the previous animation.
    float skillStartsIn = 0;

private:
    SkillEffectManager();
    ~SkillEffectManager() override;
    // Returns a function that starts the step, or null if there is nothing to do later. A flight of the
    // attacker starts during this call. The game state keeps `step` until the program ends.
    std::function<void()> prepare(const SkillEffectData& step, CardSprite* attacker, CardSprite* target,
                                  bool isMirrored);
    void landCard(CardSprite* card);

    WeakPtr<CardSprite> flyingCard;
};
