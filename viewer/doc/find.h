// The commands Find, Find Again and Find Next Note for a document. The search itself is in
// viewer/tools/find.h.
//
// The last text and its options belong to the viewer, not to a document. Normally, a search continues behind
// the last hit. It begins afresh if there were no more hits, or if the text, the options, the active document
// or the selected text have changed.
#pragma once

#include "viewer/tools/find.h"

using UIDocFindClientProcs = UIFindMonitor;

// Searches for `text`, selects the next hit, and returns whether there is one. `flags` are those of
// PDFindText.
VELX_API RTBool UIDocDoFind(UIDoc* doc, uint32_t flags, const char* text);
VELX_API RTBool UIDocDoFindAgain(UIDoc* doc);
VELX_API RTBool UIDocFindNextTextNote(UIDoc* doc);

// Whether the next search for the same text continues after the last hit.
VELX_API RTBool UIAppGetFindAgainFlag();
VELX_API void UIAppClearFindAgainFlag();

// Returns the state and the callbacks of the searches in `doc`, and the text and the flags of the last
// search. Any output parameter may be null. `text` is null before the first search, and valid until the next
// one.
VELX_API void UIDocGetFindStuff(UIDoc* doc, UIFind** find, const UIDocFindClientProcs** procs,
                                RTWord* clientData, UIFindCancelTest* cancel, RTWord* cancelData,
                                uint32_t* flags, const char** text);
VELX_API void UIDocSetFindStuff(UIDoc* doc, const UIDocFindClientProcs* procs, RTWord clientData,
                                const UIDocFindClientProcs* noteProcs, RTWord noteData,
                                UIFindCancelTest cancel, RTWord cancelData);
