// Hash tables for programs that link to the core library. The suite itself uses the standard library.
//
// Keys and values have fixed sizes and are copied into the table. The address of a value remains valid as
// long as its entry exists. Entries are enumerated bucket by bucket, and inside a bucket in the order of
// their addition.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

struct RTDictionary;

// A hash function for keys. It returns the number of a bucket, less than `buckets`.
using RTDictionaryHash = uint16_t (*)(const void* key, uint16_t keySize, uint16_t buckets);
// A comparison of two keys. It returns 1 if they are equal.
using RTDictionaryCompare = int16_t (*)(const void* key, const void* storedKey, uint16_t keySize);

// Creates a hash table. If `hash` or `compare` is null, the bytes of the keys are hashed or compared. A table
// with a value size of 0 is a set of keys.
VELX_API RTDictionary* RTDictionaryCreate(uint16_t buckets, uint16_t keySize, uint16_t valueSize,
                                          RTDictionaryHash hash, RTDictionaryCompare compare);
VELX_API void RTDictionaryDestroy(RTDictionary* dictionary);

// Adds an entry, even if the key exists already. RTDictionaryFind then returns the value that was added
// first. If `value` is null, all bytes of the new value are 0.
VELX_API void RTDictionaryAdd(RTDictionary* dictionary, const void* key, const void* value);

// Returns the address of a key's value, or null if the key does not exist.
VELX_API void* RTDictionaryFind(RTDictionary* dictionary, const void* key);
// Replaces the value of a key. Does nothing if the key does not exist.
VELX_API void RTDictionaryReplace(RTDictionary* dictionary, const void* key, const void* value);
VELX_API RTBool RTDictionaryRemove(RTDictionary* dictionary, const void* key);

// Calls `procedure` for each entry until it returns false. The procedure may remove the entry that it was
// called with.
using RTDictionaryEnumProc = RTBool (*)(RTWord clientData, const void* key, void* value);
VELX_API void RTDictionaryEnum(RTDictionary* dictionary, RTDictionaryEnumProc procedure, RTWord clientData);
