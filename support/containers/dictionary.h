// For plug-ins; the program itself uses the containers of the standard library.
//
// Hash tables from keys to values of fixed sizes, both copied into the table.
//
// The number of buckets is fixed, so that the address of a value holds as long as its
// entry, and entries are visited bucket by bucket in the order in which they were added.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

struct RTDictionary;

// Below the number of buckets.
using RTDictionaryHash = uint16_t (*)(const void* key, uint16_t keySize, uint16_t buckets);
// 1 when they are equal.
using RTDictionaryCompare = int16_t (*)(const void* key, const void* storedKey, uint16_t keySize);

// Null procedures mean the key's bytes. A value size of 0 makes a set of keys.
VELX_API RTDictionary* RTDictionaryCreate(uint16_t buckets, uint16_t keySize, uint16_t valueSize,
                                          RTDictionaryHash hash, RTDictionaryCompare compare);
VELX_API void RTDictionaryDestroy(RTDictionary* dictionary);

// Does not check whether the key exists: duplicates are possible, and only the first one is found. A null
// value is one of zeros.
VELX_API void RTDictionaryAdd(RTDictionary* dictionary, const void* key, const void* value);

// The address of the value, which for a set only tells that the key is there; or null.
VELX_API void* RTDictionaryFind(RTDictionary* dictionary, const void* key);
VELX_API void RTDictionaryReplace(RTDictionary* dictionary, const void* key,
                                  const void* value); // if it is there
VELX_API RTBool RTDictionaryRemove(RTDictionary* dictionary, const void* key);

// Until the procedure returns false. It may remove the entry that it gets.
using RTDictionaryEnumProc = RTBool (*)(RTWord clientData, const void* key, void* value);
VELX_API void RTDictionaryEnum(RTDictionary* dictionary, RTDictionaryEnumProc procedure, RTWord clientData);
