// Cipher objects: the small layer that every encrypting and decrypting runs through.
//
// An algorithm object is told which algorithm it is and is started with a key object; then
// it takes data piece by piece. A chooser lists the methods that may be used. All operations
// return 0 or a code from 512 on, and never raise.
//
//     RTCipherKeyCreate(&key);
//     RTCipherKeySetInfo(key, RTCipherKeyInfoItem, &item);
//     RTCipherAlgCreate(&algorithm);
//     RTCipherAlgSetInfo(algorithm, RTCipherAlgInfoRC4, nullptr);
//     RTCipherEncryptInit(algorithm, key, kRTCipherChooser);
//     RTCipherEncryptUpdate(algorithm, output, &done, room, input, length);
//
// RC4, the only algorithm so far, does the same in both directions.
// Internal to objects.
#pragma once

#include <cstdint>

enum RTCipherCode : int32_t {
    kCipherAlgInfoSet = 512,     // already
    kCipherNotInitialized = 514, // for this direction
    kCipherNoAlgInfo = 515,
    kCipherBadAlg = 516, // no algorithm object
    kCipherBadKeyInfo = 517,
    kCipherNoMemory = 518,
    kCipherKeyInfoSet = 526, // already
    kCipherKeyLength = 528,
    kCipherNoKeyInfo = 529,
    kCipherBadKey = 530, // no key object
    kCipherBadAlgInfo = 531,
    kCipherNotKeyed = 534,
    kCipherNoRoom = 536,    // in the output
    kCipherNoAlgData = 541, // the algorithm has no information of that kind
    kCipherNoKeyData = 542,
    kCipherNoMethod = 545,
};

struct RTCipherAlg;
struct RTCipherKey;
struct RTCipherMethod;

// Kinds of information. The procedure names the kind; that of an algorithm returns 0 for
// success, that of a key anything else.
struct RTCipherInfoType;
using RTCipherInfoProc = int32_t (*)(const RTCipherInfoType** type);
int32_t RTCipherAlgInfoRC4(const RTCipherInfoType** type);  // its information is null
int32_t RTCipherKeyInfoItem(const RTCipherInfoType** type); // an RTCipherItem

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
int32_t RTCipherKeySetInfo(RTCipherKey* key, RTCipherInfoProc type, const void* information); // copied
int32_t RTCipherKeyGetInfo(const void** information, const RTCipherKey* key, RTCipherInfoProc type);

// The methods of the system; the list ends with null.
extern const RTCipherMethod* const kRTCipherChooser[];

int32_t RTCipherEncryptInit(RTCipherAlg* algorithm, RTCipherKey* key, const RTCipherMethod* const* chooser);
int32_t RTCipherEncryptUpdate(RTCipherAlg* algorithm, uint8_t* output, uint32_t* outputLength, uint32_t room,
                              const uint8_t* input, uint32_t inputLength);
int32_t RTCipherEncryptFinal(RTCipherAlg* algorithm);

int32_t RTCipherDecryptInit(RTCipherAlg* algorithm, RTCipherKey* key, const RTCipherMethod* const* chooser);
int32_t RTCipherDecryptUpdate(RTCipherAlg* algorithm, uint8_t* output, uint32_t* outputLength, uint32_t room,
                              const uint8_t* input, uint32_t inputLength);
int32_t RTCipherDecryptFinal(RTCipherAlg* algorithm);
