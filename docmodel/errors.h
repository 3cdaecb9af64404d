// The error codes of documents and pages, and of the start of the document model.
#pragma once

#include "support/error.h"

// Errors when a document is opened.
inline constexpr RTErrorCode kErrorNoCatalog = 0x20030003;
inline constexpr RTErrorCode kErrorTooManyPages = 0x40030014; // more than 32000
inline constexpr RTErrorCode kErrorDamagedFile = 0x4003001D;  // needs a repair, which was not allowed
inline constexpr RTErrorCode kErrorLittleMemory = 0x40030025; // not enough memory to open another document
inline constexpr RTErrorCode kErrorNoPages = 0x4003003E;
inline constexpr RTErrorCode kErrorXrefStreams = 0x40030040;   // only cross-reference streams (PDF 1.5)
inline constexpr RTErrorCode kErrorDamagedObject = 0x20030042; // the text is the object's number
inline constexpr RTErrorCode kErrorLongList = 0x20030043;      // a cut list; the text is its object number

// Errors of security handlers and permissions.
inline constexpr RTErrorCode kErrorNotAuthorized = 0x40030027; // the document may not be opened
inline constexpr RTErrorCode kErrorNoPermission = 0x40030028;
inline constexpr RTErrorCode kErrorNoSuchHandler = 0x40030029;
inline constexpr RTErrorCode kErrorBadEncryption = 0x20030030;     // the Encrypt dictionary is invalid
inline constexpr RTErrorCode kErrorEncryptionVersion = 0x40030030; // encryption of a later version of PDF
inline constexpr RTErrorCode kErrorKeyTooLong = 0x40030041;        // the key has more than 40 bits
inline constexpr RTErrorCode kErrorNoHandler = 0x40030034;         // the document has no security handler
inline constexpr RTErrorCode kErrorHandlerTaken = 0x40050002; // the filter name or the user name is in use

// Errors of pages and their drawing.
inline constexpr RTErrorCode kErrorPageSize = 0x20040001;     // a side is below 72 or above 3240 points
inline constexpr RTErrorCode kErrorNoAppearance = 0x20040006; // an annotation or field has no appearance
inline constexpr RTErrorCode kErrorNoPort = 0x40040005;       // no port could be created to draw on
inline constexpr RTErrorCode kErrorDrawing = 0x40090003;      // the graphics library could not draw something

inline constexpr RTErrorCode kErrorBadLookup = 0x2007002A; // an image's color table has the wrong length
inline constexpr RTErrorCode kErrorBadFileSpec = 0x20030038;
inline constexpr RTErrorCode kErrorStartTables = 0x40050001; // the tables of the encodings can't be loaded
