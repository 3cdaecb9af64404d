// Changes that don't mark a document as modified: repairs, and view settings. The document's
// modified state is restored afterwards.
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
