// The data of a page's content: one stream, or several that are read as one.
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

    // A position to return to, even after reading has failed.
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
