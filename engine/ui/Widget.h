#pragma once

#include <functional>
#include <string>

#include "engine/base/Callback.h"
#include "engine/scene/Node.h"
#include "engine/scene/Touch.h"

namespace engine {

// What a player can touch.
//
// A click is a release inside the box that the widget had when the touch began. A later handler replaces
// the earlier one; handlers may remove the widget.
class Widget : public Node {
public:
    using Click = std::function<void(Ref* sender)>;
    using TouchHandler = std::function<void(Ref* sender, TouchPhase phase)>;

    Widget();

    void onClick(Click handler) { click = std::move(handler); }
    void onClick(const Callback& callback) { click = callback; }
    void onTouch(TouchHandler handler) { touched = std::move(handler); }

    bool isTouchEnabled() const { return touchEnabled; }
    void setTouchEnabled(bool on);
    bool isEnabled() const { return enabled; }
    virtual void setEnabled(bool on);  // off: grey and untouchable
    bool isBright() const { return bright; }
    virtual void setBright(bool on);  // off: looks disabled, still clicks
    bool isSwallowTouches() const;
    void setSwallowTouches(bool on);

    Vec2 getTouchBeganPosition() const { return touchStart; }
    Vec2 getTouchMovePosition() const { return touchPlace; }
    Vec2 getTouchEndPosition() const { return touchPlace; }

    void setContentSize(Size size) override;  // from then on the size stays, whatever the picture is
    bool isSizeFixed() const { return sizeFixed; }

protected:
    virtual bool hit(Vec2 screenPoint) const;  // whether a touch there is meant for this widget
    virtual void pressed(bool) {}              // the look under the finger
    virtual void clicked();                    // after a release inside
    void takeContentSize(Size size);           // from the content, without fixing it

private:
    bool began(Touch*);
    void moved(Touch*);
    void ended(Touch*, TouchPhase);

    RefPtr<TouchListener> listener;
    Click click;
    TouchHandler touched;
    Rect boxAtStart;
    Affine toBoxAtStart;
    Vec2 touchStart, touchPlace;
    bool touchEnabled = false, enabled = true, bright = true, sizeFixed = false;
};

}  // namespace engine
