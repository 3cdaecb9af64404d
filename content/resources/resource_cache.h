// A cache of decoded resources. A form is compiled only once, and a color space read only once, even if many
// pages use it. A form without resources of its own uses those of its caller. So it is compiled again for a
// caller that has another pattern or color space under the same name.
//
//     if (PDRsrcRef<PDForm> form = PDAcquire<PDForm>(object, machine)) Run(*form->machine);
//
// Unused resources are freed when memory is short. If a resource cannot be used or contains itself, the
// result is null. Errors are reported to the machine (PDContentReport), except transient ones
// (support/error.h). These are raised, and the next call tries again.
#pragma once

#include "content/errors.h"
#include "objects/object.h"
#include "support/memory.h"

#include <memory>
#include <utility>

struct PDContentMachine;

struct PDRsrc : RTAllocated {
    virtual ~PDRsrc() = default;

    // Whether building the resource for this caller would have the same result. If not, PDAcquire builds it
    // again.
    virtual bool Fits(const PDContentMachine* /*caller*/) const { return true; }

    LumObj object; // the object that was decoded
    int32_t uses = 0;
};

// Builds a resource from `object`. Returns null or raises an error if the resource cannot be used. `machine`
// may be null.
using PDRsrcBuildProc = std::unique_ptr<PDRsrc> (*)(LumObj object, RTAtom kind, PDContentMachine* machine);

// Registers the procedure that builds resources of this kind. If the procedure raises an error, `failure` is
// reported instead. If `failure` is 0, the error itself is reported.
void PDRsrcCacheRegisterKind(RTAtom kind, PDRsrcBuildProc build, RTErrorCode failure);

// Returns the decoded resource, or null if `object` is null or the resource cannot be used.
PDRsrc* PDRsrcCacheAcquire(RTAtom kind, LumObj object, PDContentMachine* machine);
void PDRsrcCacheRelease(PDRsrc* resource); // null is ignored

// Marks all decoded resources of a document as outdated. The next call of PDAcquire builds an outdated
// resource again, unless it is still in use.
void PDRsrcCacheMarkStale(LumDoc* doc);
// Frees all decoded resources of a document that are not in use.
void PDRsrcCacheRemoveDoc(LumDoc* doc);
void PDRsrcCacheShutdown();

template <class Resource> class PDRsrcRef {
public:
    PDRsrcRef() = default;
    explicit PDRsrcRef(PDRsrc* resource) : resource_(static_cast<Resource*>(resource)) {}
    PDRsrcRef(PDRsrcRef&& other) noexcept : resource_(std::exchange(other.resource_, nullptr)) {}
    PDRsrcRef& operator=(PDRsrcRef&& other) noexcept {
        std::swap(resource_, other.resource_);
        return *this;
    }
    ~PDRsrcRef() { PDRsrcCacheRelease(resource_); }

    explicit operator bool() const { return resource_ != nullptr; }
    Resource* operator->() const { return resource_; }
    Resource& operator*() const { return *resource_; }

private:
    Resource* resource_ = nullptr;
};

template <class Resource>
PDRsrcRef<Resource> PDAcquire(LumObj object, PDContentMachine* machine, RTAtom kind = Resource::kKind) {
    return PDRsrcRef<Resource>(PDRsrcCacheAcquire(kind, object, machine));
}
