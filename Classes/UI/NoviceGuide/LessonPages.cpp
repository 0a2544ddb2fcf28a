// The two pages of a scripted battle: the mission before it, and the summary of what it has taught.

#include "Parse/CGameData.h"
#include "UI/NoviceGuide/ConditionFightLayer.h"
#include "UI/NoviceGuide/LessonSteps.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NewBieTeachLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"

namespace {

// Together with `lesson().stage`, this key selects the mission text and the summary text.
constexpr const char* cityOfLessons = "0";
constexpr Vec2 centre{667, 375};

Node* addPage(UIBaseLayer* screen, const char* file, const char* titleKey) {
    Node* page = addLayout(screen, file);
    page->setAnchorPoint({0.5f, 0.5f});
    page->setPosition(centre);
    setText(page, "Text_1", textOf(titleKey));
    return page;
}

// The mask has to hold the number first, because `startNextStep` takes no argument that names the
// step.
void continueLessonAt(int step) {
    MaskLayer::getInstance()->guideStep = step;
    startNextStep();
}

}  // namespace

ConditionFightLayer* ConditionFightLayer::create() {
    return make<ConditionFightLayer>();
}

bool ConditionFightLayer::init() {
    if (!Layer::init()) return false;
    root = addPage(this, "XinShouYinDao3.csb", "key711");  // "Your mission"
    setText(root, "btn_GM", textOf("key712"));             // "To battle!"
    bindQuietClick(root, "btn_GM", [this](Ref* sender) { backClickCallBack(sender); });
    setText(root, "Text_DJ", CGameData::getInstance()->getConquerMission(cityOfLessons, lesson().stage));
    swallowTouches(this);
    return true;
}

void ConditionFightLayer::backClickCallBack(Ref*) {
    // Without this check, a second tap while the box closes would start the step `afterMission`
    // twice.
    if (isClosing) return;
    isClosing = true;
    // The lesson continues from the callback of `closeBox`. The page is removed last, because that
    // may release it, and nothing may use `this` afterwards.
    closeBox(root, [this] {
        continueLessonAt(Lesson::afterMission);
        removeFromParent();
    });
}

NewBieTeachLayer* NewBieTeachLayer::create() {
    return make<NewBieTeachLayer>();
}

bool NewBieTeachLayer::init() {
    if (!Layer::init()) return false;
    Node* page = addPage(this, "XinShouYinDao6.csb", "key714");  // "Good to know"
    setText(page, "Text_DJ", CGameData::getInstance()->getConquerTeachTip(cityOfLessons, lesson().stage));
    // The page has no button: a touch anywhere closes it. `touched` is set before the lesson
    // continues, so that further touches cannot start `afterTaught` again. After
    // `continueLessonAt`, the handler must not use any members.
    swallowTouches(this)->onTouchBegan = [this](Touch*, Event*) {
        if (touched) return true;
        touched = true;
        continueLessonAt(Lesson::afterTaught);  // leaves the battle, and this page with it
        return true;
    };
    return true;
}
