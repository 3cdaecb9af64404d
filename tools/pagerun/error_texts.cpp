// What the errors that people meet with pagerun mean.
#include "docmodel/errors.h"
#include "objects/errors.h"
#include "support/file.h"
#include "tools/pagerun/command.h"

#include <cstdio>
#include <cstring>

// Writes the text into the caller's buffer and returns that same buffer, so the result lives only
// as long as the buffer does.
char* ErrorText(RTErrorCode code, char* buffer, int32_t size) {
    static constexpr struct {
        RTErrorCode code;
        const char* text;
    } texts[] = {
        {kErrorOutOfMemory, "there is not enough memory"},
        {kErrorBadParameter, "there is no such thing in the document"},
        {kErrorDamaged, "the file is damaged"},
        {kErrorRepairFailed, "the file is damaged and cannot be repaired"},
        {kErrorTooManyDocuments, "too many documents are open"},
        {kSyntaxNoHeader, "this is not a PDF file"},
        {kSyntaxTooShort, "this is not a PDF file"},
        {kErrorNoCatalog, "the file has no document catalog"},
        {kErrorNoPages, "the document has no pages"},
        {kErrorTooManyPages, "the document has more than 32000 pages"},
        {kErrorNotAuthorized, "the password is missing or wrong"},
        {kErrorNoPermission, "the document does not permit this"},
        {kErrorNoSuchHandler, "the file is encrypted in an unknown way"},
        {kErrorBadEncryption, "the file is encrypted in an unknown way"},
        {kErrorEncryptionVersion, "the file is encrypted with a newer method than this system has"},
    };
    // Remains for codes that are neither in the table nor from the host.
    const char* text = "failed";
    for (const auto& each : texts) {
        if (each.code == code) text = each.text;
    }
    // The low 16 bits of a host error are an errno value: kErrorHost with 2 in them gives
    // strerror(2). Standing after the loop, this takes precedence over the table.
    if ((code & 0xFFFF0000) == kErrorHost) text = strerror(int(code & 0xFFFF));
    // Cuts a text that is too long but still ends it with a zero: a size of 10 leaves "the file "
    // of "the file is damaged".
    snprintf(buffer, size_t(size), "%s", text);
    return buffer;
}
