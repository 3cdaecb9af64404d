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
    // Copies the context of `outer` to `inner`, and also its resources if `withResources` is true. Raises
    // kContentReentered if `inner` is already running, which the caller must report.
    PDNestedRun(PDContentMachine& inner, PDContentMachine& outer, bool withResources);
    // Restores the graphics state of the outer machine, even after an error.
    ~PDNestedRun();
    PDNestedRun(const PDNestedRun&) = delete;
    PDNestedRun& operator=(const PDNestedRun&) = delete;

    PDDrawState& State() { return states_.Top(); }

    // Runs the whole inner content in a single call. See Continue for a run in slices.
    void Execute(PDWork runFlags);
    // Runs the whole inner content to calculate the boxes of its elements, even if the outer machine has
    // other execute procedures. Raises kContentCanceled if the run is canceled.
    void Measure(PDWork runFlags);

    // Runs the inner content from `position` until the slice of the outer machine ends. Returns false if it
    // must be called again in the next slice. In between, the inner machine can be used for other runs.
    bool Continue(PDContentPos* position, PDWork runFlags);

    // Ends the run. Raises kContentUnbalanced if the inner content has a q without its Q.
    void End();

private:
    void Enter();
    void Leave();

    PDContentMachine& inner_;
    PDContentMachine& outer_;
    PDDrawStateStack& states_;
    const int depth_; // the number of graphics states below those of this run
    const bool withResources_;
    bool isInside_ = false;
    PDContinuation pending_; // an unfinished operator of the inner machine, between slices
};
