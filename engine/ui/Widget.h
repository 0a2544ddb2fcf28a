#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/base/Callback.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Node.h"
#include "engine/scene/Touch.h"

namespace engine {

// What a player can touch.
//
// A click is a release inside the box that the widget had when the touch began. A later handler replaces
// the earlier one; handlers may remove the widget. Without opacity it still clicks, hidden it does not.
class Widget : public Node {
public:
    using Click = std::function<void(Ref* sender)>;
    using TouchHandler = std::function<void(Ref* sender, TouchPhase phase)>;

    Widget();
    ~Widget() override;

    void onClick(Click handler) { click = std::move(handler); }
    void onClick(const Callback& callback) { click = callback; }
    void onClick(std::nullptr_t) { click = nullptr; }
    void onTouch(TouchHandler handler) { touched = std::move(handler); }

    bool isTouchEnabled() const { return touchEnabled; }
    void setTouchEnabled(bool on);
    bool isEnabled() const { return enabled; }
    virtual void setEnabled(bool on);  // off: grey and untouchable
    virtual void setBright(bool on);   // off: looks disabled, still clicks
    bool isBright() const { return bright; }
    bool isSwallowTouches() const { return swallows; }
    void setSwallowTouches(bool on);

    void setContentSize(Size size) override;  // from then on the size stays, whatever the picture is
    bool isSizeFixed() const { return sizeFixed; }

    void onExit() override;

protected:
    virtual bool clipsTouches() const { return false; }  // those of what is in it, to its own box
    virtual void pressed(bool) {}                        // the look under the finger
    virtual void clicked(Touch*);                        // after a release inside
    void takeContentSize(Size size);                     // from the content, without fixing it
    bool hit(Vec2 screenPoint) const;                    // inside the box and all boxes that clip it

    // --- Pictures that are the widget's own face, not its children
    bool looksDisabled() const { return grey; }
    // "" takes the picture away; a missing one leaves the old. Without margins all of it stretches.
    static bool loadFace(RefPtr<NineSlice>& face, const std::string& picture, std::optional<Margins> margins);
    void drawFace(NineSlice* face, Renderer&, const DrawState& own, bool greyed = true) const;
    void visitClipped(Renderer&, const DrawState& above);  // the subtree, inside this box only

private:
    bool boxContains(Vec2 screenPoint) const;
    bool isOnBoxAtStart(Touch*) const;
    bool began(Touch*);
    void moved(Touch*);
    void ended(Touch*, TouchPhase);
    void tell(TouchPhase phase);
    void listen();
    void letGo();
    void updateLook();

    RefPtr<TouchListener> listener;
    RefPtr<Touch> finger;  // one at a time; others are swallowed
    RefPtr<ShaderProgram> grey;
    Click click;
    TouchHandler touched;
    Size boxAtStart;
    Affine toBoxAtStart;
    bool touchEnabled = false, enabled = true, bright = true, swallows = true, sizeFixed = false;
};

}  // namespace engine
