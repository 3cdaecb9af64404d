// Does everything with a document that a user would: opens and repairs it, follows its links and
// bookmarks, reads and draws some of its pages, and saves it. Errors are expected and ignored; only
// crashes and the like count.
//
// The core starts and ends with each document, so that a finding can be reproduced from its input alone. How
// the pages are drawn for the second time, and whether memory is short or the file slow, follows from the
// length of the input: most changes to an input keep that.
#pragma once

#include "docmodel/docmodel_api.h"

#include <string>

// Bytes that begin as FDF does are imported into a form (kinds.h), which is then used.
void UseDocument(const std::string& bytes);

void UseDesktopData(std::string_view bytes); // no document, see kinds.h
void UseLinkBlock(std::string_view input);   // nor this
void UseFontProgram(std::string_view bytes);
void UseCodec(std::string_view input);
void UseWordProcessorDocument(std::string_view input);

// --- Its parts ---------------------------------------------------------------------------------

void UseNavigation(PDDoc* doc);
void UseForm(PDDoc* doc, std::string_view data); // FDF, which may be empty
void UsePageMarks(PDPage* page);
void UseElements(PDPage* page);
void UseWords(PDPage* page);
void UseDrawing(PDPage* page, size_t choice);
void UsePrinting(PDPage* page, size_t choice);

// Each on its own: an error in one does not keep the others from running.
template <class... Work> void TryEach(Work... work) { (RTIgnoreErrors(work), ...); }

// Any procedure of an enumeration.
template <class... Arguments> RTBool GoOn(Arguments...) { return true; }
