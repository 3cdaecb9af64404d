// The error codes of the object layer: area 1 for objects and documents, area 2 for syntax.
#pragma once

#include "support/error.h"

// These errors mean that an object has the wrong type. LumRaiseTypeError raises them.
inline constexpr RTErrorCode kErrorNotNull = 0x2001000D;
inline constexpr RTErrorCode kErrorNotDict = 0x2001000E;
inline constexpr RTErrorCode kErrorNotArray = 0x2001000F;
inline constexpr RTErrorCode kErrorNotNumber = 0x20010010;
inline constexpr RTErrorCode kErrorNotBoolean = 0x20010011;
inline constexpr RTErrorCode kErrorNotName = 0x20010012;
inline constexpr RTErrorCode kErrorNotString = 0x20010013;
inline constexpr RTErrorCode kErrorNotStream = 0x20010014;

inline constexpr RTErrorCode kErrorTempFileRead = 0x40010001; // an evicted object cannot be read back
inline constexpr RTErrorCode kErrorUnexpectedKind = 0x20010003;
inline constexpr RTErrorCode kErrorDamaged = 0x40010004; // the file has damage that was not repaired
inline constexpr RTErrorCode kErrorRepairFailed = 0x40010005;
inline constexpr RTErrorCode kErrorTempFileOpen = 0x40010006;
inline constexpr RTErrorCode kErrorStreamShort = 0x40010008; // stream data ends before its length
inline constexpr RTErrorCode kErrorUnknownFilter = 0x20010009;
inline constexpr RTErrorCode kErrorTooManyElements = 0x4001000A;
inline constexpr RTErrorCode kErrorTooManyDocuments = 0x4001000B;
inline constexpr RTErrorCode kErrorNot16Bit = 0x2001000C;
inline constexpr RTErrorCode kErrorDictNeeded = 0x4001000E;       // an argument must be a dictionary
inline constexpr RTErrorCode kErrorBelongsElsewhere = 0x40010015; // is in another container or document
inline constexpr RTErrorCode kErrorNotForThisObject = 0x40010017;
inline constexpr RTErrorCode kErrorCipher = 0x4001001B;
inline constexpr RTErrorCode kErrorIndirectStreamDict = 0x40010020;
inline constexpr RTErrorCode kErrorObjectNumber = 0x40010021; // the object table has no entry for this number
inline constexpr RTErrorCode kErrorNoXrefTable = 0x40010030;  // the file has cross-reference streams instead

inline constexpr RTErrorCode kSyntaxNoHeader = 0x20020001;
inline constexpr RTErrorCode kSyntaxTooShort = 0x20020003;
inline constexpr RTErrorCode kSyntaxNoXref = 0x20020005;
inline constexpr RTErrorCode kSyntaxXrefSubsection = 0x20020006;
inline constexpr RTErrorCode kSyntaxXrefEntry = 0x20020007;
inline constexpr RTErrorCode kSyntaxTrailer = 0x20020008;
inline constexpr RTErrorCode kSyntaxObjectHeader = 0x20020009;
inline constexpr RTErrorCode kSyntaxKeyword = 0x2002000A;    // an unknown or misplaced keyword
inline constexpr RTErrorCode kSyntaxEndOfData = 0x2002000B;  // the data ends inside an object
inline constexpr RTErrorCode kSyntaxStreamEnds = 0x2002000C; // "stream" or "endstream" is missing
inline constexpr RTErrorCode kSyntaxEndstream = 0x2002000D;  // "endstream" inside an object
inline constexpr RTErrorCode kSyntaxOpenString = 0x2002000E; // a string without its end
inline constexpr RTErrorCode kSyntaxLongString = 0x2002000F;
inline constexpr RTErrorCode kSyntaxLongToken = 0x20020010;
inline constexpr RTErrorCode kSyntaxHexString = 0x20020011;
inline constexpr RTErrorCode kSyntaxStreamHere = 0x20020012; // a stream where none is allowed
inline constexpr RTErrorCode kSyntaxDictClose = 0x20020014;
inline constexpr RTErrorCode kSyntaxArrayClose = 0x20020015;
inline constexpr RTErrorCode kSyntaxOddDict = 0x20020016;
inline constexpr RTErrorCode kSyntaxLeftovers = 0x20020018;  // open brackets or extra objects at the end
inline constexpr RTErrorCode kSyntaxFreeObject = 0x20020019; // the header names a free object
inline constexpr RTErrorCode kSyntaxStackEmpty = 0x2002001A;
inline constexpr RTErrorCode kSyntaxHintTable = 0x2002001B; // a damaged hint table of a linearized file
inline constexpr RTErrorCode kSyntaxZeroInName = 0x2002001D;
inline constexpr RTErrorCode kSyntaxReference = 0x2002001E; // a reference with an impossible number

inline constexpr int kObjectArea = 1;
inline constexpr int kSyntaxArea = 2;
inline bool IsSyntaxError(RTErrorCode code) { return RTErrorArea(code) == kSyntaxArea; }
