// pagerun objects FILE [NUMBER]: prints the trailer or one object in PDF syntax. Only the dictionary of a
// stream is printed. Also works for some files that do not open as a document.
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "objects/syntax/writer.h"
#include "support/files/stream.h"
#include "tools/pagerun/opened.h"

#include <cstdio>

namespace {

// Prints bytes, with a line feed instead of each carriage return, for the terminal. This does not change
// strings, because carriage returns in them are already escaped.
int32_t Show(void* bytes, int32_t count, RTWord) {
    auto* byte = static_cast<char*>(bytes);
    for (const char* end = byte + count; byte < end; byte++) putchar(*byte == '\r' ? '\n' : *byte);
    return count;
}

LumObj Trailer(LumDoc* doc) {
    LumObj trailer = LumNewDict(doc, false, 5);
    LumDictPut(trailer, atom::Size, LumDirectInteger(LumDocGetNumIndirectObjects(doc)));
    LumDictPut(trailer, atom::Root, LumDocGetRoot(doc));
    LumDictPut(trailer, atom::Info, LumDocGetInfoDict(doc));
    LumDictPut(trailer, atom::Encrypt, LumDocGetEncryptDict(doc));
    const uint8_t *first, *second;
    int32_t firstLength, secondLength;
    if (LumDocGetID(doc, &second, &first, &secondLength, &firstLength)) {
        LumObj id = LumNewArray(doc, false, 2);
        LumArrayPut(id, 0, LumNewString(doc, false, first, firstLength));
        LumArrayPut(id, 1, LumNewString(doc, false, second, secondLength));
        LumDictPut(trailer, atom::ID, id);
    }
    return trailer;
}

} // namespace

int ShowObjects(const Arguments& arguments) {
    const Core core;
    const int32_t number = arguments.words.size() > 1 ? ReadNumber(arguments.words[1]) : 0;
    LumDoc* doc = nullptr;
    int result = kDone;
    if (const RTErrorCode error = RTTry([&] { doc = PDDocGetLumDoc(OpenDocument(arguments)); })) {
        const RTPathPtr path = PathOf(arguments.words[0]);
        const LumDocOpenParams params{.flags = kLumOpenRepair, .path = path.get()};
        doc = LumDocOpenWithParams(&params);
        result = Complain(DescribeError(error) + "; the objects are shown as they stand in the file");
    }

    LumObj object = number ? LumDocGetObject(doc, number) : Trailer(doc);
    if (LumObjIs(object, kLumStream)) object = LumStreamDict(object);
    RTStmPtr out(RTProcStmWrOpen(Show, 0));
    LumObjWrite(object, out.get());
    out.reset();
    putchar('\n');
    return result;
}
