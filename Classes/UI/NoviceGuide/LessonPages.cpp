// The two pages of a scripted battle: before it what it asks for, after it what it has taught.
#include <utility>

#include "CoreFight/Novice.h"
#include "Parse/CGameData.h"
#include "UI/NoviceGuide/ConditionFightLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NewBieTeachLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"

namespace {

constexpr const char* cityOfLessons = "0";
constexpr Vec2 centre{667, 375};

// By battle: its stage in the tables, and the steps at which its guide goes on.
struct Lesson {
    int stage, afterMission, afterTip;
};
constexpr Lesson lessons[] = {{-7, 9, 29}, {-6, 2, 22}, {-5, 2, 32}};

const Lesson* currentLesson() {
    const int battle = noviceBattle();
    return battle >= 0 && battle < 3 ? &lessons[battle] : nullptr;
}

Node* addPage(UIBaseLayer* screen, const char* file, const char* titleKey) {
    Node* page = addLayout(screen, file);
    page->setAnchorPoint({0.5f, 0.5f});
    page->setPosition(centre);
    setText(page, "Text_1", textOf(titleKey));
    return page;
}

void goOnAt(int Lesson::*step) {
    auto* mask = MaskLayer::getInstance();
    if (const Lesson* lesson = currentLesson()) mask->guideStep = lesson->*step;
    mask->MaskCallbackTarget();
}

}  // namespace

ConditionFightLayer* ConditionFightLayer::create() {
    return make<ConditionFightLayer>();
}

bool ConditionFightLayer::init() {
    if (!Layer::init()) return false;
    root = addPage(this, "XinShouYinDao3.csb", "key711");
    setText(root, "btn_GM", textOf("key712"));
    bindQuietClick(root, "btn_GM", [this](Ref* sender) { backClickCallBack(sender); });
    const Lesson* lesson = currentLesson();
    setText(root, "Text_DJ",
            lesson ? CGameData::getInstance()->getConquerMission(cityOfLessons, lesson->stage) : "");
    swallowTouches(this);
    return true;
}

void ConditionFightLayer::backClickCallBack(Ref*) {
    if (std::exchange(isClosing, true)) return;
    closeBox(root, [this] {
        const RefPtr<ConditionFightLayer> held = this;
        removeFromParent();
        goOnAt(&Lesson::afterMission);
    });
}

NewBieTeachLayer* NewBieTeachLayer::create() {
    return make<NewBieTeachLayer>();
}

bool NewBieTeachLayer::init() {
    if (!Layer::init()) return false;
    Node* page = addPage(this, "XinShouYinDao6.csb", "key714");
    const Lesson* lesson = currentLesson();
    setText(page, "Text_DJ",
            lesson ? CGameData::getInstance()->getConquerTeachTip(cityOfLessons, lesson->stage) : "");
    swallowTouches(this)->onTouchBegan = [this](Touch*, Event*) {
        if (!std::exchange(touched, true)) goOnAt(&Lesson::afterTip);
        return true;
    };
    return true;
}
