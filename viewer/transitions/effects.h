// The effects of page transitions: in which order and when parts of the new page are copied to the screen.
// Internal to viewer/transitions.
#pragma once

#include "viewer/base/types.h"

struct UITransitionPort;

namespace viewer {

// One run of a transition effect. Its time starts when this object is created.
//
// The viewer does not respond while an effect runs. So no effect lasts longer than kLongestSeconds, and a key
// or a click finishes it at once.
class Playback {
public:
    static constexpr int kLongestSeconds = 10;

    Playback(UITransitionPort* source, UITransitionPort* destination, Fixed seconds);

    const UIRect32& Area() const; // the rectangle of the new page that is copied
    void Copy(const UIRect32& piece) const;
    // Waits until the time for `step`, which is counted from 0, has passed. If the user presses a key or
    // clicks, this step and all later ones end at once.
    void FinishStep(int32_t step, int32_t steps);

private:
    UITransitionPort* source_;
    UITransitionPort* destination_;
    uint32_t start_;
    double ticks_;
};

enum class Edges { Across, Down };           // the direction in which the edges of the new page move
enum class Sweep { Across, Down, Diagonal }; // the order of the cells, from the top left corner

void PlayWipe(Playback& playback, Edges axis, bool backwards);
void PlaySplit(Playback& playback, Edges axis, bool outwards);
void PlayBlinds(Playback& playback, Edges axis);
void PlayBox(Playback& playback, bool outwards);
void PlayGlitter(Playback& playback, Sweep sweep);
void PlayDissolve(Playback& playback);

} // namespace viewer
