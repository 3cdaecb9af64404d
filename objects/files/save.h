// Writing documents.
//
// A full save writes every object into a new file. An incremental one leaves the file as it
// is and appends what has changed; it is refused (kErrorMustSaveFully) when the file had to be
// repaired, when its header is out of date, when the encryption changes and when another program has
// written or replaced the file.
//
// Into a file, save with LumDocSaveFile: whatever goes wrong, the old file is still there.
#pragma once

#include "objects/object.h"
#include "objects/progress.h"

struct RTFile;
struct RTStm;

inline constexpr RTErrorCode kErrorSwitchOver = 0x40010016; // saved, but the document can't use the file
inline constexpr RTErrorCode kErrorMustSaveFully = 0x4001001A;
inline constexpr RTErrorCode kErrorSaveCanceled = 0x40010024;

inline constexpr int32_t kSaveCollect = 1;     // first destroy all objects that nothing refers to
inline constexpr int32_t kSaveFull = 2;        // otherwise incremental
inline constexpr int32_t kSaveBecomesFile = 4; // of the document; always so when incremental
inline constexpr int32_t kSaveRawStrings = 8;  // without escapes for control characters and bytes from 128 on
inline constexpr int32_t kSaveNoXref = 16;     // for readers that look at all objects anyway

struct LumSaveOptions {
    int32_t flags = kSaveFull;
    const char* header = nullptr; // the first line, in place of "%PDF-1.x"

    // The key to encrypt a full save with, at most 5 bytes. The document's Encrypt dictionary
    // must allow a reader to derive it. Without a key the file is not encrypted.
    const void* key = nullptr;
    int32_t keyLength = 0;

    // Names the objects that a full save writes first, by handing each to `write`.
    void (*enumFirst)(RTWord data, void (*write)(LumObj obj, RTWord writer), RTWord writer) = nullptr;
    RTWord enumData = 0;

    const RTProgressMonitor* monitor = nullptr;
    RTWord monitorData = 0;
    RTBool (*cancel)(RTWord data) = nullptr; // true: stop with kErrorSaveCanceled
    RTWord cancelData = 0;
};

// Saves into a file, which stays open and the caller's, and then holds what was written. On failure it
// is as it was before. When it is the file that the document reads, or with kSaveBecomesFile, the
// document continues with the new contents. An incremental save needs the document's own file, or a
// copy of it, open for writing.
//
// A full save replaces the file in one step. In a folder that can't be written to, and on other file systems
// than the default one, the finished output is copied over the file, which must be open for writing; a
// device error or a crash during that copy leaves it damaged.
VELX_API void LumDocSaveFile(LumDoc* doc, RTFile* file, const LumSaveOptions& options);

// Writes to a stream that stands where the output begins and can tell its position. What was written
// before an error is the caller's to remove. With kSaveBecomesFile the caller must hand over a stream that
// reads the output (LumDocSetStm) before it uses the document again.
VELX_API void LumDocSave(LumDoc* doc, RTStm* output, const LumSaveOptions& options);

// For files with PDF syntax that are no PDF files, such as form data: LumDocSaveFile without a
// cross-reference table.
struct LumDocSaveParams {
    uint32_t size = sizeof(LumDocSaveParams);
    const char* header = nullptr;
    const void* key = nullptr;
    int32_t keyLength = 0;
    const RTProgressMonitor* monitor = nullptr;
    RTWord monitorData = 0;
};
VELX_API void LumDocSaveToFile(LumDoc* doc, RTFile* file, int32_t flags, const LumDocSaveParams* params);
