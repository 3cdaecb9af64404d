// For tests: a new document, and functions that convert between objects and text.
#pragma once

#include "objects/containers.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "objects/syntax/parse_object.h"
#include "objects/syntax/writer.h"
#include "support/files/file.h"
#include "support/files/stream.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <string_view>

class DocumentTest : public testing::Test {
protected:
    void SetUp() override {
        RTSetTopHandler(
            // An unexpected error fails the test.
            [](RTErrorCode code) { throw RTError{code}; });
        LumInit(
            [](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 200000);
        doc = LumNewDoc(false);
    }
    void TearDown() override { LumFinalize(); }

    // Replaces `doc` by a document whose file is `text`. The text must exist as long as the document.
    void Open(const std::string& text, bool repairAllowed = false) {
        LumDocClose(doc);
        doc = LumNewDoc(false);
        LumDocOpen(doc, RTMemStmRdOpen(text.data(), int32_t(text.size())), nullptr, repairAllowed, 0, 0);
    }

    LumObj Parse(std::string_view text) {
        RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
        return LumParseObject(doc, stm.get());
    }

    // Returns what `write` writes for an object. Each carriage return is replaced by "|".
    template <class Work> static std::string Written(LumObj obj, Work write) {
        std::string text;
        auto take = [](void* bytes, int32_t count, RTWord data) {
            reinterpret_cast<std::string*>(data)->append(static_cast<char*>(bytes), size_t(count));
            return count;
        };
        RTStmPtr stm(RTProcStmWrOpen(take, reinterpret_cast<RTWord>(&text)));
        write(obj, stm.get());
        stm.reset();
        std::replace(text.begin(), text.end(), '\r', '|');
        return text;
    }
    static std::string Text(LumObj obj) { return Written(obj, LumObjWrite); }

    LumDoc* doc;
};

#define EXPECT_RAISES(code, statement) EXPECT_EQ(RTTry([&] { statement; }), RTErrorCode(code))
