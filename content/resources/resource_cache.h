// Decoded resources, shared by all drawings: a form is compiled and a color space read
// once, however often and on however many pages it is used.
//
//     if (PDRsrcRef<PDForm> form = PDAcquire<PDForm>(object, machine)) Run(*form->machine);
//
// Every kind says how it is built. Entries are kept while there is memory, and those in use in
// any case. For a resource that can't be used or that contains itself the result is null, and
// the reason goes to the machine's error procedure. Only a lack of memory and errors of the file
// are raised, and the next call tries again.
#pragma once

#include "content/errors.h"
#include "objects/object.h"
#include "support/memory.h"

#include <memory>
#include <utility>

struct PDContentMachine;

struct PDRsrc : RTAllocated {
    virtual ~PDRsrc() = default;

    LumObj object; // what it was made from
    int32_t uses = 0;
};

// Returns null, or raises, when the resource can't be used. The machine may be null.
using PDRsrcBuildProc = std::unique_ptr<PDRsrc> (*)(LumObj object, RTAtom kind, PDContentMachine* machine);

// `failure` is reported when the build raises something; 0: the error itself.
void PDRsrcCacheRegisterKind(RTAtom kind, PDRsrcBuildProc build, RTErrorCode failure);

// Null for a null object. An unknown kind raises kErrorBadParameter.
PDRsrc* PDRsrcCacheAcquire(RTAtom kind, LumObj object, PDContentMachine* machine);
void PDRsrcCacheRelease(PDRsrc* resource); // null is ignored

// Marks the document's decoded resources as outdated; each is rebuilt when it is next needed.
void PDRsrcCacheMarkStale(LumDoc* doc);
// Frees what is not in use.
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
