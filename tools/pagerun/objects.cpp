// pagerun objects FILE [NUMBER]: the trailer, or one object, in PDF syntax. Of a stream the
// dictionary is shown.
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/store.h"
#include "objects/writer.h"
#include "platform/control/drives.h"
#include "support/file.h"
#include "support/stream.h"
#include "tools/pagerun/command.h"

#include <cstdio>
#include <cstdlib>

namespace {

// Lines end with a line feed on the terminal; in strings a CR is escaped, so nothing else
// changes.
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
    LumInit([](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 0);
    AtExit end(LumFinalize);
    RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(arguments.words[0]).c_str()));
    LumDocOpenParams params{.flags = 1, .path = path.get()};
    LumDoc* doc = LumDocOpenWithParams(&params);

    LumObj object = Trailer(doc);
    if (arguments.words.size() > 1) object = LumDocGetObject(doc, std::atoi(arguments.words[1].c_str()));
    if (LumObjIs(object, kLumStream)) object = LumStreamDict(object);
    RTStmPtr out(RTProcStmWrOpen(Show, 0));
    LumObjWrite(object, out.get());
    out.reset();
    putchar('\n');
    return 0;
}
