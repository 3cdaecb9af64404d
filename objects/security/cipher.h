// The interface of the ciphers for encrypted documents.
//
// An algorithm object represents a cipher with its state. A chooser is a list of the methods that may be
// used. The operations return 0 or an RTCipherCode, and never raise an error.
//
//     RTCipherKeyCreate(&key);
//     RTCipherKeySetInfo(key, RTCipherKeyInfoItem, &item);
//     RTCipherAlgCreate(&algorithm);
//     RTCipherAlgSetInfo(algorithm, RTCipherAlgInfoRC4, nullptr);
//     RTCipherEncryptInit(algorithm, key, kRTCipherChooser);
//     RTCipherEncryptUpdate(algorithm, output, &done, room, input, length);
//
// The only algorithm is RC4, for which encryption and decryption are the same operation.
// Internal to objects.
#pragma once

#include <cstdint>

enum RTCipherCode : int32_t {
    kCipherAlgInfoSet = 512,     // the algorithm was set before
    kCipherNotInitialized = 514, // not initialized for this direction
    kCipherNoAlgInfo = 515,
    kCipherBadAlg = 516, // the algorithm object is null
    kCipherBadKeyInfo = 517,
    kCipherNoMemory = 518,
    kCipherKeyInfoSet = 526, // the key was set before
    kCipherKeyLength = 528,
    kCipherNoKeyInfo = 529,
    kCipherBadKey = 530, // the key object is null
    kCipherBadAlgInfo = 531,
    kCipherNotKeyed = 534,
    kCipherNoRoom = 536,    // the output buffer is too small
    kCipherNoAlgData = 541, // the algorithm has no information of that kind
    kCipherNoKeyData = 542,
    kCipherNoMethod = 545,
};

struct RTCipherAlg;
struct RTCipherKey;
struct RTCipherMethod;
struct RTCipherInfoType;

// A procedure that stands for a kind of data. RTCipherAlgInfoRC4 stands for the choice of the algorithm RC4.
// Pass it to RTCipherAlgSetInfo and RTCipherAlgGetInfo. RTCipherKeyInfoItem stands for the bytes of a key.
// Pass it to RTCipherKeySetInfo and RTCipherKeyGetInfo.
//
// The procedure stores an identifier of its kind of data in `type`. It returns 0 if the data is for an
// algorithm object, and another value if it is for a key object.
using RTCipherInfoProc = int32_t (*)(const RTCipherInfoType** type);
int32_t RTCipherAlgInfoRC4(const RTCipherInfoType** type);  // needs no information
int32_t RTCipherKeyInfoItem(const RTCipherInfoType** type); // the information is an RTCipherItem

struct RTCipherItem {
    const uint8_t* bytes;
    uint32_t length;
};

int32_t RTCipherAlgCreate(RTCipherAlg** algorithm);
void RTCipherAlgDestroy(RTCipherAlg** algorithm); // wipes the key material, and sets the handle to null
int32_t RTCipherAlgSetInfo(RTCipherAlg* algorithm, RTCipherInfoProc type, const void* information);
int32_t RTCipherAlgGetInfo(const void** information, const RTCipherAlg* algorithm, RTCipherInfoProc type);

int32_t RTCipherKeyCreate(RTCipherKey** key);
void RTCipherKeyDestroy(RTCipherKey** key);
int32_t RTCipherKeySetInfo(RTCipherKey* key, RTCipherInfoProc type, const void* information);
int32_t RTCipherKeyGetInfo(const void** information, const RTCipherKey* key, RTCipherInfoProc type);

// All cipher methods, followed by null.
extern const RTCipherMethod* const kRTCipherChooser[];

int32_t RTCipherEncryptInit(RTCipherAlg* algorithm, RTCipherKey* key, const RTCipherMethod* const* chooser);
int32_t RTCipherEncryptUpdate(RTCipherAlg* algorithm, uint8_t* output, uint32_t* outputLength, uint32_t room,
                              const uint8_t* input, uint32_t inputLength);
int32_t RTCipherEncryptFinal(RTCipherAlg* algorithm);

int32_t RTCipherDecryptInit(RTCipherAlg* algorithm, RTCipherKey* key, const RTCipherMethod* const* chooser);
int32_t RTCipherDecryptUpdate(RTCipherAlg* algorithm, uint8_t* output, uint32_t* outputLength, uint32_t room,
                              const uint8_t* input, uint32_t inputLength);
int32_t RTCipherDecryptFinal(RTCipherAlg* algorithm);
