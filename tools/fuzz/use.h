// Does what a user would do with a document: opens and repairs it, follows its links and bookmarks, reads and
// draws some of its pages, and saves it. Errors are ignored. The purpose is to find crashes, leaks and
// undefined behavior.
//
// The core starts and ends with each document, so that a finding can be reproduced from its input alone. The
// length of the input decides how the pages are drawn, whether memory is short, and whether the file arrives
// slowly.
#pragma once

#include "docmodel/docmodel_api.h"

#include <string>

// Opens a PDF file, draws, searches and prints some of its pages, and saves it. If `bytes` begin like an FDF
// file, imports them into FormDocument (kinds.h), and uses that document in the same way.
void UseDocument(const std::string& bytes);

void UseDesktopData(std::string_view bytes); // stored data of the desktop
void UseLinkBlock(std::string_view input);   // data from the link between browser and viewer
void UseFontProgram(std::string_view bytes);
void UseCodec(std::string_view input);
void UseWordProcessorDocument(std::string_view input);

// --- Parts of UseDocument ----------------------------------------------------------------------

void UseNavigation(PDDoc* doc);
void UseForm(PDDoc* doc, std::string_view data); // FDF, which may be empty
void UsePageMarks(PDPage* page);
void UseElements(PDPage* page);
void UseWords(PDPage* page);
void UseDrawing(PDPage* page, size_t choice);
void UsePrinting(PDPage* page, size_t choice);

template <class... Work> void TryEach(Work... work) { (RTIgnoreErrors(work), ...); }

// A callback for any enumeration function. Lets the enumeration continue.
template <class... Arguments> RTBool GoOn(Arguments...) { return true; }
