/*
 * Tests the cipher objects directly, then the block functions, and last a whole encrypted
 * document. The cipher tests take an algorithm object through its states in order and check the
 * code for each call made too early or twice. The document test opens a file without its key, sets
 * the key, and checks what is read again, what stays plain and what the temporary file contains.
 */
#include "objects/security/encryption.h"

#include "objects/security/cipher.h"
#include "objects/storage/document_record.h"
#include "objects/streams/stream_data.h"
#include "objects/test_document.h"
#include "platform/control/files/drives.h"

using namespace objects;

namespace {

using Encryption = DocumentTest;

TEST_F(Encryption, CipherObjectsReportMisuse) {
    // The rest of `bytes` is zero, so a length of 3 gives the key "Key", while 257 is one more
    // than the longest RC4 key.
    const uint8_t text[] = "Plaintext", bytes[257] = "Key";
    uint8_t output[9];
    uint32_t done;
    RTCipherAlg* cipher = nullptr;
    EXPECT_EQ(RTCipherEncryptUpdate(cipher, output, &done, 9, text, 9), kCipherBadAlg);
    ASSERT_EQ(RTCipherAlgCreate(&cipher), 0);
    EXPECT_EQ(RTCipherEncryptUpdate(cipher, output, &done, 9, text, 9), kCipherNoAlgInfo);
    EXPECT_EQ(RTCipherAlgSetInfo(cipher, RTCipherAlgInfoRC4, nullptr), 0);
    EXPECT_EQ(RTCipherAlgSetInfo(cipher, RTCipherAlgInfoRC4, nullptr), kCipherAlgInfoSet);
    EXPECT_EQ(RTCipherEncryptUpdate(cipher, output, &done, 9, text, 9), kCipherNotInitialized);

    // The valid length comes last, because the calls after the loop need the algorithm
    // initialized. The rounds before it also show that a refused key leaves the algorithm usable.
    for (auto [length, code] :
         {std::pair(0u, int32_t(kCipherKeyLength)), {257u, kCipherKeyLength}, {3u, 0}}) {
        RTCipherKey* key = nullptr;
        ASSERT_EQ(RTCipherKeyCreate(&key), 0);
        EXPECT_EQ(RTCipherEncryptInit(cipher, key, kRTCipherChooser), kCipherNoKeyInfo);
        RTCipherItem item = {bytes, length};
        // Lengths of 0 and 257 are accepted here. Only RTCipherEncryptInit checks the length.
        EXPECT_EQ(RTCipherKeySetInfo(key, RTCipherKeyInfoItem, &item), 0);
        EXPECT_EQ(RTCipherKeySetInfo(key, RTCipherKeyInfoItem, &item), kCipherKeyInfoSet);
        EXPECT_EQ(RTCipherEncryptInit(cipher, key, kRTCipherChooser), code);
        RTCipherKeyDestroy(&key);
        EXPECT_EQ(key, nullptr);
    }
    // A refused call must not advance the key stream, or the next call would not give the expected
    // bytes.
    EXPECT_EQ(RTCipherEncryptUpdate(cipher, output, &done, 8, text, 9), kCipherNoRoom);
    EXPECT_EQ(RTCipherEncryptUpdate(cipher, output, &done, 9, text, 9), 0);
    EXPECT_EQ(done, 9u);
    // This is the widely published RC4 result for the key "Key" and the text "Plaintext".
    EXPECT_EQ(std::string_view(reinterpret_cast<char*>(output), 9), "\xBB\xF3\x16\xE8\xD9\x40\xAF\x0A\xD3");
    EXPECT_EQ(RTCipherEncryptFinal(cipher), 0);
    // The first call ended the operation, so there is nothing left to finish.
    EXPECT_EQ(RTCipherEncryptFinal(cipher), kCipherNotKeyed);
    RTCipherAlgDestroy(&cipher);
}

TEST_F(Encryption, CipherObjectsWorkInOneDirection) {
    const uint8_t text[] = "Plaintext";
    uint8_t data[9], back[9];
    uint32_t done;
    RTCipherAlg* cipher = nullptr;
    RTCipherKey* key = nullptr;
    // The codes are combined with `|`, so that both calls run and a failure of either one shows.
    ASSERT_EQ(RTCipherAlgCreate(&cipher) | RTCipherKeyCreate(&key), 0);
    // Starts as a non-null pointer, so that the check for null below proves that the call has
    // stored something.
    const void* information = text;
    EXPECT_EQ(RTCipherAlgGetInfo(&information, cipher, RTCipherAlgInfoRC4), kCipherNoAlgInfo);
    EXPECT_EQ(RTCipherKeyGetInfo(&information, key, RTCipherKeyInfoItem), kCipherNoKeyInfo);
    const RTCipherItem item = {text, 3};
    RTCipherKeySetInfo(key, RTCipherKeyInfoItem, &item);
    RTCipherAlgSetInfo(cipher, RTCipherAlgInfoRC4, nullptr);
    EXPECT_EQ(RTCipherAlgGetInfo(&information, cipher, RTCipherAlgInfoRC4), 0);
    EXPECT_EQ(information, nullptr);
    ASSERT_EQ(RTCipherKeyGetInfo(&information, key, RTCipherKeyInfoItem), 0);
    EXPECT_EQ(static_cast<const RTCipherItem*>(information)->length, 3u);

    EXPECT_EQ(RTCipherEncryptInit(cipher, key, kRTCipherChooser), 0);
    EXPECT_EQ(RTCipherEncryptUpdate(cipher, data, &done, 9, text, 9), 0);
    // The direction is checked even though RC4 does the same in both.
    EXPECT_EQ(RTCipherDecryptUpdate(cipher, back, &done, 9, data, 9), kCipherNotInitialized);
    // Starts the key stream again from its beginning. Without that, `back` would not match `text`.
    EXPECT_EQ(RTCipherDecryptInit(cipher, key, kRTCipherChooser), 0);
    EXPECT_EQ(RTCipherDecryptUpdate(cipher, back, &done, 9, data, 9), 0);
    EXPECT_EQ(memcmp(back, text, 9), 0);
    EXPECT_EQ(RTCipherDecryptFinal(cipher), 0);
    RTCipherAlgDestroy(&cipher);
    RTCipherKeyDestroy(&key);
}

TEST_F(Encryption, BlocksUseFiveBytesOfAKey) {
    char text[] = "Some text";
    // Only 9 bytes are encrypted, so the terminating null stays in place for the string views
    // below.
    LumEncryptData(text, 9, text, "abcdefghij", 10);
    EXPECT_NE(std::string_view(text), "Some text");
    LumDecryptData(text, 9, text, "abcde", 5);
    EXPECT_EQ(std::string_view(text), "Some text");
    // The length of 0 passes through LumEncryptData, and the cipher then refuses the key.
    EXPECT_RAISES(kErrorCipher, LumEncryptData(text, 9, text, "", 0));
}

// The file was written by another program. Its user password is "user".
TEST_F(Encryption, ReadsAFileWhenItsKeyIsKnown) {
    LumDocClose(doc);
    RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(TEST_FILES "/encrypted.pdf").c_str()));
    LumDocOpenParams params{.path = path.get()};
    doc = LumDocOpenWithParams(&params);
    LumObj title = LumDictGet(LumDocGetInfoDict(doc), atom::Title);
    EXPECT_NE(LumStringCopy(title), "A title"); // read without the key, so it must be read again later
    // A change made before the key is known is kept as it is.
    LumObj added = LumNewString(doc, true, "added", 5);
    const uint8_t key[] = {0xEE, 0x4F, 0xD3, 0xA2, 0x23};
    LumDocSetCryptData(doc, 1, key, sizeof key);
    // The handle from before is still good. Only the body was dropped, and it is now read with the
    // key.
    EXPECT_EQ(LumStringCopy(title), "A title");
    EXPECT_EQ(LumStringCopy(LumDictGet(LumDocGetRoot(doc), atom::Info)), "inner (text)");
    // This string has been in the temporary file since before `tempStart`, so it is read without a
    // key.
    EXPECT_EQ(LumStringCopy(added), "added");

    LumObj contents = LumDictGet(
        LumArrayGet(LumDictGet(LumDictGet(LumDocGetRoot(doc), atom::Pages), atom::Kids), 0), atom::Contents);
    char data[30];
    EXPECT_EQ(std::string_view(data, size_t(LumStreamGetData(contents, data, sizeof data))),
              "10 10 50 50 re f % abc");
    // O and U are not encrypted.
    LumObj encrypt = LumDocGetEncryptDict(doc);
    int32_t length;
    // Drops what is in memory, so that the strings below are read with the document's key already
    // set.
    LumObjUnload(encrypt);
    EXPECT_EQ(LumStringValue(LumDictGet(encrypt, atom::O), &length)[0], 0x94);
    EXPECT_EQ(length, 32);

    // Evicted objects are encrypted in the temporary file, even if they are in no other file.
    LumObj text = LumNewString(doc, true, "a secret", 8), loose = Parse("[ (a secret) ]");
    // Forces both objects out to the temporary file, which is then read as raw bytes.
    for (LumObj obj : {text, loose}) LumObjUnload(obj);
    std::string temp(size_t(RTFileGetEOF(doc->temp.File())), 0);
    RTFileSetPos(doc->temp.File(), 0);
    RTFileRead(doc->temp.File(), temp.data(), int32_t(temp.size()));
    // Finding the string written before the key was set shows that the search works on this file,
    // which gives the next check its meaning.
    EXPECT_NE(temp.find("added"), temp.npos);
    EXPECT_EQ(temp.find("a secret"), temp.npos);
    EXPECT_EQ(LumStringCopy(text), "a secret");
    EXPECT_EQ(Text(loose), "[ (a secret)] ");
}

} // namespace
