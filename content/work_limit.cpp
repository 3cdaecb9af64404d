#include "content/work_limit.h"

#include "support/files/file.h"

void PDWorkLimit::Begin(RTFile* file) {
    *this = {};
    file_ = file;
}

// Few runs get here, and only they ask how long the file is.
void PDWorkLimit::AskForMore() {
    if (file_) most_ = kForAnyFile + kForEachByte * RTFileGetEOF(file_);
    if (spent_ > most_) Raise(kErrorListFull);
}
