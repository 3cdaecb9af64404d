#include "content/work_limit.h"

#include "content/errors.h"
#include "support/files/file.h"

static thread_local int sharers = 0;
static thread_local int64_t sharedWork = 0;

void PDWorkLimit::Begin(RTFile* file) {
    *this = {};
    file_ = file;
    if (sharers > 0) spent_ = sharedWork;
}

void PDWorkLimit::Spend(int64_t work) {
    spent_ += work;
    sharedWork += work;
    if (spent_ <= most_) return;
    // The limit grows with the length of the file. This length is read only now, because it does not matter
    // for most pages: their work is below kForAnyFile.
    if (file_) most_ = kForAnyFile + kForEachByte * RTFileGetEOF(file_);
    if (spent_ > most_) Raise(kErrorListFull);
}

PDSharedWork::PDSharedWork() {
    if (sharers++ == 0) sharedWork = 0;
}
PDSharedWork::~PDSharedWork() { sharers--; }

void PDDecodingWork::Count(int64_t bytes) {
    if (RTTry([=, this] { work_->Spend(PDWorkLimit::OfDecodedPiece(bytes)); })) Raise(kContentTooMuchData);
}
