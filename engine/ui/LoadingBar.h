#pragma once

#include <string>

#include "engine/ui/Widget.h"

namespace engine {

// A picture of which a part is shown, from its left or its right end.
class LoadingBar : public Widget {
public:
    static LoadingBar* create(const std::string& picture = "", float percent = 0);

    float getPercent() const { return percent; }
    void setPercent(float value);  // kept within 0 to 100; what is no number changes nothing
    bool setPicture(const std::string& name);
    void setFromRight(bool on) { fromRight = on; }
    void draw(Renderer&, const DrawState&) override;

private:
    RefPtr<SpriteFrame> frame;
    float percent = 100;
    bool fromRight = false;
};

}  // namespace engine
