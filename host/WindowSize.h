#pragma once

struct SDL_Window;

// The size of the window while it is neither maximised nor full screen. It is stored, so that the window has
// the same size the next time.
struct WindowSize {
    int width = 0, height = 0;  // 0 if the window has always been maximised or full screen

    // Returns the stored size. The first time, returns one that suits the desktop.
    static WindowSize forNewWindow();
    void note(SDL_Window* window);  // must be called regularly
    void save() const;
};
