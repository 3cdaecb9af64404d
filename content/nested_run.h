// Runs a content stream inside another one: a form, a pattern, or a glyph of a Type 3 font. The inner content
// has its own machine, which works on a copy of the outer machine's graphics state.
//
//     PDNestedRun run(*form->machine, *machine, form->usesCallerResources);
//     PDDrawConcat(machine, run.State(), form->matrix);
//     run.Execute(PDWork::Draw);
//     run.End();
#pragma once

#include "content/machine.h"

class PDNestedRun {
public:
    // Prepares `inner`, the machine of a form, pattern or glyph, to run inside `outer`. If `withResources` is
    // true, `inner` uses the resources of `outer`. Raises kContentReentered if `inner` is already running.
    // The caller must report this error.
    PDNestedRun(PDContentMachine& inner, PDContentMachine& outer, bool withResources);
    // Restores the graphics state of the outer machine, even after an error.
    ~PDNestedRun();
    PDNestedRun(const PDNestedRun&) = delete;
    PDNestedRun& operator=(const PDNestedRun&) = delete;

    PDDrawState& State() { return states_.Top(); }

    // Runs the whole form, pattern or glyph in a single call. Use Continue to run it in time slices.
    void Execute(PDWork runFlags);
    // Runs the whole form, pattern or glyph to calculate the boxes of its elements. This also works while the
    // page is being replayed (replay.h). Raises kContentCanceled if the client cancels the machine.
    void Measure(PDWork runFlags);

    // Runs the form, pattern or glyph from `position` on. Returns true when all of its content has been run,
    // or when the client has stopped it. Returns false if the time slice ends before that. Then call this
    // function again in the next slice. In the meantime, other pages can draw the same form, pattern or
    // glyph.
    bool Continue(PDContentPos* position, PDWork runFlags);

    // Call this when the content has ended. Raises kContentUnbalanced if it has a q without its Q.
    void End();

private:
    void Enter();
    void Leave();

    PDContentMachine& inner_;
    PDContentMachine& outer_;
    PDDrawStateStack& states_;
    const int depth_; // the number of graphics states below those of the inner machine
    const bool withResources_;
    bool isInside_ = false;
    PDContinuation pending_; // an unfinished operator of the inner machine, between two time slices
};
