// Tests the reader of word-processor documents. Most changes damage the container, and the reader then stops
// early. So the input is also put into intact containers, as a stream.
#include "desktop/classes/wrdclass/docinfo/docinfo.h"
#include "desktop/classes/wrdclass/docinfo/test_documents.h"
#include "tools/fuzz/use.h"

void UseWordProcessorDocument(std::string_view input) {
    using wrdclass::test::Document;
    const std::string bytes(input);
    for (const std::string& file : {bytes, Document().File(bytes), Document{.imploded = true}.File(bytes),
                                    Document{.preview = bytes}.File()})
        wrdclass::DecodeDocInfo(file, false);
}
