// Changes that don't make a document changed: repairs, and how the user looks at it. Whether there
// is something to be saved is the same afterwards.
// Internal to docmodel.
#pragma once

#include "objects/document.h"

class PDQuietChange {
public:
    explicit PDQuietChange(LumDoc* doc) : doc_(doc), dirty_(LumDocIsDirty(doc)) {}
    ~PDQuietChange() { LumDocSetDirty(doc_, dirty_); }
    PDQuietChange(const PDQuietChange&) = delete;
    PDQuietChange& operator=(const PDQuietChange&) = delete;

private:
    LumDoc* doc_;
    RTBool dirty_;
};
