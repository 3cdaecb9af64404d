// The data of a page's content, which may consist of several streams.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

class PDWorkLimit;

class PDContents {
public:
    // Opens the data of `content`, which is a content stream or a page's dictionary. Raises
    // kContentBadContents if the page's Contents are an empty array or of another type. If the page has no
    // Contents, nothing is opened. From now on, the work for reading the data is added to `work`.
    void Open(LumObj content, PDWorkLimit* work);
    void Close() { stm_.reset(); }
    bool IsOpen() const { return stm_ != nullptr; }

    RTStm* Stream() const { return stm_.get(); }

    // A position in the data, to which GoTo can return, even after an error.
    struct Place {
        int32_t part = 0;
        int64_t offset = 0;  // the offset in the decoded data of the part
        int32_t damaged = 0; // what Damaged returns at this position
    };
    Place Where() const;
    // Continues reading at `place`. If this function raises an error, the content is closed, and IsOpen
    // returns false.
    void GoTo(const Place& place);

    // Returns the number of damaged streams before the current position.
    int32_t Damaged() const;

private:
    LumObj contents_;
    PDWorkLimit* work_ = nullptr;
    RTStmPtr stm_;
};
