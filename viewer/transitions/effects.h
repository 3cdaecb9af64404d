// The effects themselves: which pieces of the new page are copied to the screen, and when.
// Internal to viewer/transitions.
#pragma once

#include "viewer/base/types.h"

struct UITransitionPort;

namespace viewer {

// One run of an effect. Its clock starts when it is made.
//
// The viewer does not respond while an effect runs. So no effect lasts longer than kLongestSeconds,
// whatever the document specifies, and a key or a click finishes it at once.
class Playback {
public:
    static constexpr int kLongestSeconds = 10;

    Playback(UITransitionPort* source, UITransitionPort* destination, Fixed seconds);

    const UIRect32& Area() const; // of the source
    void Copy(const UIRect32& piece) const;
    // Waits for the end of this step, which counts from 0. A step that was slow shortens the wait.
    void FinishStep(int32_t step, int32_t steps);

private:
    UITransitionPort* source_;
    UITransitionPort* destination_;
    uint32_t start_;
    double ticks_;
};

enum class Axis { kAcross, kDown };             // along which the edges move
enum class Sweep { kAcross, kDown, kDiagonal }; // from the top left corner

void PlayWipe(Playback& playback, Axis axis, bool backwards);
void PlaySplit(Playback& playback, Axis axis, bool outwards);
void PlayBlinds(Playback& playback, Axis axis);
void PlayBox(Playback& playback, bool outwards);
void PlayGlitter(Playback& playback, Sweep sweep);
void PlayDissolve(Playback& playback);

} // namespace viewer
