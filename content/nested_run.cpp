#include "content/nested_run.h"

#include "objects/containers.h"

namespace {

// Forms that draw two forms each, which draw two forms each, and so on, would never end.
constexpr int32_t kMaxNestedRuns = 1'000'000;

} // namespace

PDNestedRun::PDNestedRun(PDContentMachine& inner, PDContentMachine& outer, bool withResources)
    : inner_(inner), outer_(outer), depth_(outer.states->Depth()) {
    if (inner.executing) Raise(kContentReentered);
    if (++outer.tools->nestedRuns > kMaxNestedRuns) Raise(kErrorListFull);
    static_cast<PDRunContext&>(inner) = outer;
    inner.deadline = kNoDeadline; // it is run as a whole
    inner.yieldProc = nullptr;
    inner.cancelled = inner.stopRequested = inner.graphicsError = false;
    if (withResources) {
        inner.resourcesCount += !LumObjEqual(inner.resources, outer.resources);
        inner.resources = outer.resources;
        inner.names = outer.names;
    }
    outer.states->Push();
    inner.states = outer.states;
    inner.stateBase = depth_ + 1;
}

PDNestedRun::~PDNestedRun() {
    outer_.states->CutTo(depth_);
    outer_.cancelled |= inner_.cancelled;
    outer_.stopRequested |= inner_.stopRequested;
    outer_.graphicsError |= inner_.graphicsError;
    inner_.states = nullptr;
}

void PDNestedRun::Execute(PDContentPos from, uint16_t runFlags) {
    PDContentExecute(&inner_, &from, runFlags, outer_.polling);
}

void PDNestedRun::Measure(PDContentPos from, uint16_t runFlags) {
    inner_.execute = PDContentExecuteTable();
    Execute(from, runFlags);
}

void PDNestedRun::End() {
    if (inner_.states->Depth() != inner_.stateBase) Raise(kContentUnbalanced);
}
