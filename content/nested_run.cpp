/*
 * Runs an inner machine on the outer machine's stack of graphics states. Entering copies the outer
 * run context and clears the inner stop flags; leaving adds those flags to the outer ones and
 * takes back any unfinished operator. The inner content changes only a pushed state, which the
 * destructor cuts away. Between two slices the inner machine is left, so that another run can
 * enter it.
 */
#include "content/nested_run.h"

#include <utility>

void PDContentMachineCopyState(PDContentMachine* inner, const PDContentMachine* outer, bool withResources) {
    static_cast<PDRunContext&>(*inner) = *outer;
    if (withResources) inner->resources.Share(outer->resources);
}

PDNestedRun::PDNestedRun(PDContentMachine& inner, PDContentMachine& outer, bool withResources)
    : inner_(inner), outer_(outer), states_(*outer.states), depth_(outer.states->Depth()),
      withResources_(withResources) {
    outer.tools->work.Spend(PDWorkLimit::kNestedRun);
    // Must come before the push: if it raises, the destructor does not run, and nothing would
    // remove the pushed state.
    Enter();
    states_.Push();
}

PDNestedRun::~PDNestedRun() {
    if (isInside_) Leave();
    // Leave has just moved an unfinished operator into `pending_`, so this has to follow it.
    if (pending_.abort) pending_.abort(&inner_, pending_.data);
    states_.CutTo(depth_);
}

void PDNestedRun::Enter() {
    if (inner_.executing) Raise(kContentReentered);
    PDContentMachineCopyState(&inner_, &outer_, withResources_);
    // These flags refer only to the elements of the page itself, not to those inside a form, pattern or
    // glyph.
    inner_.flags &= ~(kRunSkipXObjects | kRunUpdateRects);
    inner_.canceled = inner_.stopRequested = inner_.graphicsError = false;
    inner_.polling = outer_.polling;
    inner_.continuation = std::exchange(pending_, {});
    inner_.states = &states_;
    // With 3 outer states, the base is 4: the depth right after the push, which End expects to
    // find again.
    inner_.stateBase = depth_ + 1;
    isInside_ = true;
}

void PDNestedRun::Leave() {
    outer_.canceled |= inner_.canceled;
    outer_.stopRequested |= inner_.stopRequested;
    outer_.graphicsError |= inner_.graphicsError;
    pending_ = std::exchange(inner_.continuation, {});
    inner_.states = nullptr;
    isInside_ = false;
}

void PDNestedRun::Execute(PDWork runFlags) {
    PDContentPos start;
    inner_.slice = {};
    PDContentExecute(&inner_, &start, runFlags, outer_.polling);
}

void PDNestedRun::Measure(PDWork runFlags) {
    // The copied context may hold the table of a replay, which does not calculate boxes.
    inner_.execute = PDContentExecuteTable();
    Execute(runFlags);
    if (inner_.canceled) Raise(kContentCanceled);
}

bool PDNestedRun::Continue(PDContentPos* position, PDWork runFlags) {
    if (!isInside_) Enter();
    PDContentExecute(&inner_, position, runFlags, outer_.polling);
    const bool isOver = *position == inner_.list.End() || inner_.WasStopped();
    if (!isOver) Leave();
    return isOver;
}

void PDNestedRun::End() {
    // A stopped run may have ended between a q and its Q.
    if (inner_.WasStopped()) return;
    if (states_.Depth() != depth_ + 1) Raise(kContentUnbalanced);
}
