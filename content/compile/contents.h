// The data of a page's content. If it consists of several streams, they are read as one.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

class PDWorkLimit;

class PDContents {
public:
    // Opens `content`, which is a content stream or a page's dictionary with Contents. Raises
    // kContentBadContents if the Contents are an empty array or of another type. If the dictionary has no
    // Contents, nothing is opened. Everything that is read is added to `work`.
    void Open(LumObj content, PDWorkLimit* work);
    void Close() { stm_.reset(); }
    bool IsOpen() const { return stm_ != nullptr; }

    RTStm* Stream() const { return stm_.get(); }

    // A position in the content, to which reading can return even after an error.
    struct Place {
        int32_t part = 0;
        int64_t offset = 0;  // the offset in the decoded data of the part
        int32_t damaged = 0; // what Damaged returns at this position
    };
    Place Where() const;
    // Continues reading at `place`. If this function raises an error, the content is closed.
    void GoTo(const Place& place);

    // Returns the number of streams before the current position whose data is damaged or cannot be read.
    int32_t Damaged() const;

private:
    LumObj contents_;
    PDWorkLimit* work_ = nullptr;
    RTStmPtr stm_;
};
