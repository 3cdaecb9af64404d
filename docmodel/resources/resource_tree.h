// Which resources a set of pages uses, and which these use in turn.
//
//     PDResTreePtr tree(PDResTreeCreate(firstPage));
//     PDResTreeAdd(tree.get(), secondPage);
//     PDResTreeEnumInOrder(tree.get(), Define, job);    // each one once, ahead of its users
//
// Every object has one entry, however often it is met. Below the root are the pages, below each entry is what
// it uses. The tree has no cycles: where resources refer to each other in a circle, the link that would close
// it is omitted. What dictionaries name counts as used, whether the content draws it or not.
//
// Entries live as long as their tree, and their objects as long as the document.
#pragma once

#include "docmodel/docmodel_api.h"

struct PDRes;
struct PDResTree;
struct RTStm;

// --- Building --------------------------------------------------------------------------

// When adding raises, the tree keeps what was entered so far; adding the page again completes it.
VELX_API PDResTree* PDResTreeCreate(PDPage* page);
VELX_API void PDResTreeAdd(PDResTree* tree, PDPage* page);
VELX_API void PDResTreeAddAnnots(PDResTree* tree, PDPage* page); // only what their appearances use
VELX_API void PDResTreeDestroy(PDResTree* tree);                 // null is ignored

struct PDResTreeDestroyer {
    void operator()(PDResTree* tree) const { PDResTreeDestroy(tree); }
};
using PDResTreePtr = std::unique_ptr<PDResTree, PDResTreeDestroyer>;

// --- Entries ---------------------------------------------------------------------------

VELX_API PDRes* PDResFromLumObj(LumObj obj, PDResTree* tree); // null if it has none
VELX_API PDRes* PDResTreeGetRoot(PDResTree* tree);

// For a null entry these return the null object, kNoAtom and 0. The category is what the object was
// first met as: Page, a key of a Resources dictionary, HT, TransferFunction, SpotFunction, UCR or
// TintTransform.
VELX_API LumObj PDResGetLumObj(const PDRes* entry);
VELX_API RTAtom PDResGetCategoryName(const PDRes* entry);
VELX_API int32_t PDResGetPageNum(const PDRes* entry); // on which it was first met

VELX_API RTBool PDResJustOnePage(const PDRes* entry);

// The bytes of the images at and below an entry, as they were last counted. An image counts as if it
// had one component, and once for each way that leads to it. The sum stops at INT32_MAX.
VELX_API int32_t PDResImageBytes(const PDRes* entry);
VELX_API int32_t PDResTreeCountImageBytes(PDResTree* tree); // returns those of the root

// --- Enumerating -----------------------------------------------------------------------
//
// Until the procedure returns false. The first two count the image bytes before they begin.

using PDResEnumProc = RTBool (*)(PDRes* entry, RTWord clientData);

// Those of a category, or all for kNoAtom, in the order in which they were met. Returns true.
VELX_API RTBool PDResTreeEnum(PDResTree* tree, RTAtom category, PDResEnumProc procedure, RTWord clientData);
// Each after all that it uses, the latest page first. Returns whether the procedure wanted them all.
VELX_API RTBool PDResTreeEnumInOrder(PDResTree* tree, PDResEnumProc procedure, RTWord clientData);
// The same for one page, whose own entry comes last. Returns true.
VELX_API RTBool PDResTreeEnumPageInOrder(PDResTree* tree, int32_t page, PDResEnumProc procedure,
                                         RTWord clientData);

// An entry and its descendants as PostScript comments, with a line for each path to an entry. Raises
// kErrorListFull after a million lines.
VELX_API void DumpPDResTree(const PDRes* entry, RTStm* stm);
