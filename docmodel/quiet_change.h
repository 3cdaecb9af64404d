// Lets code change a document without marking it as modified, for repairs and view settings. The destructor
// restores the mark that the document had before.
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
