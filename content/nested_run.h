// A content stream inside another: a form, a pattern or a glyph procedure. Its own machine runs
// it on a copy of the graphics state of the machine that meets it.
//
//     PDNestedRun run(*form->machine, *machine, form->usesCallerResources);
//     PDDrawConcat(machine, run.State(), form->matrix);
//     run.Execute(PDWork::Draw);
//     run.End();
#pragma once

#include "content/machine.h"

class PDNestedRun {
public:
    // The inner machine takes the context of the outer one over, and its resources if asked to.
    // Raises kContentReentered when the inner machine is running already: a form that draws
    // itself. The caller reports that and continues.
    PDNestedRun(PDContentMachine& inner, PDContentMachine& outer, bool withResources);
    ~PDNestedRun(); // the outer machine's state is as it was, whatever happened
    PDNestedRun(const PDNestedRun&) = delete;
    PDNestedRun& operator=(const PDNestedRun&) = delete;

    PDDrawState& State() { return states_.Top(); }

    // In one go.
    void Execute(PDWork runFlags);
    // The same, to find out the boxes of elements that were just compiled, whatever the outer
    // machine is run for. Raises kContentCanceled rather than stop half way.
    void Measure(PDWork runFlags);

    // In the slices of the outer machine: false when it is to be called again in the next one.
    // Meanwhile others can use the inner machine.
    bool Continue(PDContentPos* position, PDWork runFlags);

    // Raises kContentUnbalanced when the content has left a q without its Q.
    void End();

private:
    void Enter();
    void Leave();

    PDContentMachine& inner_;
    PDContentMachine& outer_;
    PDDrawStateStack& states_;
    const int depth_; // of the outer machine's states
    const bool withResources_;
    bool isInside_ = false;
    PDContinuation pending_; // of the inner machine, between two slices
};
