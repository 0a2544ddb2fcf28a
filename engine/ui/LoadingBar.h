#pragma once

#include <string>

#include "engine/ui/Widget.h"

namespace engine {

// A progress bar. It shows a part of a picture, starting at the left or at the right end.
class LoadingBar : public Widget {
public:
    static LoadingBar* create(const std::string& picture = "", float percent = 0);

    float getPercent() const { return percent; }
    void setPercent(float value);  // limited to the range 0 to 100; NaN is ignored
    bool setPicture(const std::string& name);
    void setFromRight(bool on) { fromRight = on; }
    void draw(Renderer&, const DrawState&) override;

private:
    RefPtr<SpriteFrame> frame;
    float percent = 100;
    bool fromRight = false;
};

}  // namespace engine
