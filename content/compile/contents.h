// The data of a content: one stream, or several that are read as if they were one.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

class PDWorkLimit;

class PDContents {
public:
    // The Contents of a page's dictionary, or a stream. Raises kContentBadContents. A dictionary
    // without Contents has nothing to read. What is read counts as work.
    void Open(LumObj content, PDWorkLimit* work);
    void Close() { stm_.reset(); }
    bool IsOpen() const { return stm_ != nullptr; }

    RTStm* Stream() const { return stm_.get(); }

    // A place to come back to, also after the data could not be read on.
    struct Place {
        int32_t part = 0;
        int64_t offset = 0; // in the decoded data of the part
    };
    Place Where() const;
    void GoTo(const Place& place); // closed until this has succeeded

    // How many parts have ended with damaged data.
    int32_t Damaged() const;

private:
    LumObj contents_;
    PDWorkLimit* work_ = nullptr;
    RTStmPtr stm_;
};
