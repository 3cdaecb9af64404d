// Saves documents.
//
// A full save writes every object into a new file. An incremental save leaves the file as it is, and appends
// what has changed. It raises kErrorMustSaveFully if the file was repaired, its header is out of date, the
// encryption changes, or another program has written or replaced the file.
#pragma once

#include "objects/object.h"
#include "objects/progress.h"

struct RTFile;
struct RTStm;

inline constexpr RTErrorCode kErrorSwitchOver = 0x40010016; // saved, but the document cannot use the file
inline constexpr RTErrorCode kErrorMustSaveFully = 0x4001001A;
inline constexpr RTErrorCode kErrorSaveCanceled = 0x40010024;

// Before the document is written, destroys the indirect objects that cannot be reached from the trailer. The
// save fails if an object that can be reached is damaged. Its lost part may have referred to objects that now
// seem to be unused.
inline constexpr int32_t kSaveCollect = 1;
inline constexpr int32_t kSaveFull = 2; // without this flag, the save is incremental
// After the save, the document uses the output as its file. An incremental save has this effect even without
// the flag.
inline constexpr int32_t kSaveBecomesFile = 4;
// In strings, control characters other than CR and LF, and bytes from 128 on, are not escaped.
inline constexpr int32_t kSaveRawStrings = 8;
inline constexpr int32_t kSaveNoXref = 16; // no cross-reference table, for readers that do not need one

struct LumSaveOptions {
    int32_t flags = kSaveFull;
    const char* header = nullptr; // the first line, in place of "%PDF-1.x"

    // The key with which a full save encrypts the file, at most 5 bytes. It must match the document's Encrypt
    // dictionary. Without a key, the file is not encrypted.
    const void* key = nullptr;
    int32_t keyLength = 0;

    // An optional callback that chooses which objects a full save writes first. It must pass each of them,
    // and `writer`, to `write`. `data` is `enumData`.
    void (*enumFirst)(RTWord data, void (*write)(LumObj obj, RTWord writer), RTWord writer) = nullptr;
    RTWord enumData = 0;

    const RTProgressMonitor* monitor = nullptr;
    RTWord monitorData = 0;
    RTBool (*cancel)(RTWord data) = nullptr; // returns true to stop with kErrorSaveCanceled
    RTWord cancelData = 0;
};

// Saves a document to `file`. The file stays open. If the save fails, the file keeps its old contents. If the
// document was read from this file, or if kSaveBecomesFile is set, the document then uses the new contents.
// An incremental save needs the document's own file, or a copy of it, open for writing.
//
// A full save replaces the file in one step. But if its folder cannot be written to, or if it is not on the
// default file system (RTGetDefaultFileSys), the finished output is copied over the file, which must be open
// for writing. A device error or a crash during that copy leaves the file damaged.
VELX_API void LumDocSaveFile(LumDoc* doc, RTFile* file, const LumSaveOptions& options);

// Writes a document to the stream `output`, from its current position on. The stream must be able to tell its
// position. If an error is raised, the caller must remove what was written so far. After an incremental save,
// or with kSaveBecomesFile, the caller must give the document a stream that reads the output (LumDocSetStm)
// before it uses the document again.
VELX_API void LumDocSave(LumDoc* doc, RTStm* output, const LumSaveOptions& options);

// The options of LumDocSaveToFile, for files in PDF syntax that are not PDF files, such as form data.
struct LumDocSaveParams {
    uint32_t size = sizeof(LumDocSaveParams);
    const char* header = nullptr;
    const void* key = nullptr;
    int32_t keyLength = 0;
    const RTProgressMonitor* monitor = nullptr;
    RTWord monitorData = 0;
};
// Saves a document like LumDocSaveFile, but without a cross-reference table. `flags` are as in
// LumSaveOptions. `params` can be null.
VELX_API void LumDocSaveToFile(LumDoc* doc, RTFile* file, int32_t flags, const LumDocSaveParams* params);
