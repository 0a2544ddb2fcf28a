#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/base/Callback.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Node.h"
#include "engine/scene/Touch.h"

namespace engine {

// The base class of everything that a player can touch.
//
// A touch is a click if the finger is lifted inside the box that the widget had when the touch began.
// Transparent widgets can be clicked, invisible ones cannot. There is one click handler and one touch
// handler; setting another one replaces it. Handlers may remove the widget.
class Widget : public Node {
public:
    using Click = std::function<void(Ref* sender)>;
    using TouchHandler = std::function<void(Ref* sender, TouchPhase phase)>;

    Widget();
    ~Widget() override;

    void onClick(Click handler) { clickHandler = std::move(handler); }
    void onClick(const Callback& callback) { clickHandler = callback; }
    void onClick(std::nullptr_t) { clickHandler = nullptr; }
    void onTouch(TouchHandler handler) { touchHandler = std::move(handler); }

    bool isTouchEnabled() const { return touchEnabled; }
    void setTouchEnabled(bool on);
    bool isEnabled() const { return enabled; }
    virtual void setEnabled(bool on);  // false: the widget is grey and ignores touches
    virtual void setBright(bool on);   // false: the widget is grey, but can still be clicked
    bool isBright() const { return bright; }
    bool isSwallowTouches() const { return swallows; }
    void setSwallowTouches(bool on);

    void setContentSize(Size size) override;  // also fixes the size, so that new pictures do not change it

    void onExit() override;

protected:
    // If true, the descendants of this widget can only be touched inside its box.
    virtual bool clipsTouches() const { return false; }
    virtual void showPressed(bool) {}  // makes the widget look pressed or released
    virtual void clicked(Touch*);
    void setNaturalSize(Size size);    // does nothing if `setContentSize` has fixed the size
    bool hit(Vec2 screenPoint) const;  // whether a touch there would reach this widget

    // --- Faces: the pictures of the widget's states, such as pressed or disabled. They fill the widget and
    // belong to it, instead of being children.
    enum class Greying { IfDisabled, Off };

    bool looksDisabled() const { return greyShader; }
    // Changes the picture of a face. Returns false if the name is empty, which removes the face, or if the
    // picture is missing, which keeps the old one. Without margins, the whole picture is stretched.
    static bool loadFace(RefPtr<NineSlice>& face, const std::string& picture, std::optional<Margins> margins);
    void drawFace(NineSlice* face, Renderer&, const DrawState& own, Greying = Greying::IfDisabled) const;
    // Draws the widget and its descendants, but only what is inside the widget's box.
    void visitClipped(Renderer&, const DrawState& parentState);

private:
    bool boxContains(Vec2 screenPoint) const;
    bool isInsideInitialBox(Touch*) const;
    bool touchBegan(Touch*);
    void touchMoved(Touch*);
    void touchEnded(Touch*, TouchPhase);
    void callTouchHandler(TouchPhase phase);
    void updateListener();
    void releaseFinger();
    void updateLook();

    RefPtr<TouchListener> listener;
    RefPtr<Touch> finger;              // further fingers are ignored until this one is lifted
    RefPtr<ShaderProgram> greyShader;  // null if the widget has its normal colours
    Click clickHandler;
    TouchHandler touchHandler;
    // The box that the widget had when the touch began
    Size initialSize;
    Affine toInitialBox;  // converts from screen coordinates
    bool touchEnabled = false, enabled = true, bright = true, swallows = true, sizeFixed = false;
};

}  // namespace engine
