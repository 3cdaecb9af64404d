// What documents and pages report: area 3 for documents, areas 4 and 5 for pages and the start.
#pragma once

#include "support/error.h"

// Opening a document.
inline constexpr RTErrorCode kErrorNoCatalog = 0x20030003;
inline constexpr RTErrorCode kErrorTooManyPages = 0x40030014; // more than 32000
inline constexpr RTErrorCode kErrorDamagedFile = 0x4003001D;  // it opens when repair is allowed
inline constexpr RTErrorCode kErrorLittleMemory = 0x40030025; // to open another document
inline constexpr RTErrorCode kErrorNoPages = 0x4003003E;
inline constexpr RTErrorCode kErrorXrefStreams = 0x40030040;   // of PDF 1.5, and no table beside them
inline constexpr RTErrorCode kErrorDamagedObject = 0x20030042; // with what it is; the rest is shown
inline constexpr RTErrorCode kErrorLongList = 0x20030043;      // the same; its end is missing

// Security.
inline constexpr RTErrorCode kErrorNotAuthorized = 0x40030027; // to open the document
inline constexpr RTErrorCode kErrorNoPermission = 0x40030028;
inline constexpr RTErrorCode kErrorNoSuchHandler = 0x40030029;
inline constexpr RTErrorCode kErrorBadEncryption = 0x20030030;     // an Encrypt dictionary that is invalid
inline constexpr RTErrorCode kErrorEncryptionVersion = 0x40030030; // or is newer than this library
inline constexpr RTErrorCode kErrorKeyTooLong = 0x40030041;        // more than 40 bits
inline constexpr RTErrorCode kErrorNoHandler = 0x40030034;         // the document has none
inline constexpr RTErrorCode kErrorHandlerTaken = 0x40050002;      // its filter name or its user name

// Pages.
inline constexpr RTErrorCode kErrorPageSize = 0x20040001;     // below 72 or above 3240 points
inline constexpr RTErrorCode kErrorNoAppearance = 0x20040006; // of an annotation or a field
inline constexpr RTErrorCode kErrorNoPort = 0x40040005;       // to draw on
inline constexpr RTErrorCode kErrorDrawing = 0x40090003;      // the graphics library could not draw something

inline constexpr RTErrorCode kErrorBadLookup = 0x2007002A; // not as many colors as an image says
inline constexpr RTErrorCode kErrorBadFileSpec = 0x20030038;
inline constexpr RTErrorCode kErrorStartTables = 0x40050001; // encodings that are missing at the start
