// A tree of the resources that a set of pages uses, and of the resources that these use in turn.
//
//     PDResTreePtr tree(PDResTreeCreate(firstPage));
//     PDResTreeAdd(tree.get(), secondPage);
//     PDResTreeEnumInOrder(tree.get(), Define, job);    // each one once, ahead of its users
//
// Each object has one entry, however often it is used. The pages are below the root, and below each entry are
// the resources that it uses. The tree has no cycles: if resources refer to each other in a circle, the last
// link of the circle is left out. A resource counts as used if a dictionary names it, whether the content
// draws it or not.
//
// Entries are valid as long as their tree, and their objects as long as the document.
#pragma once

#include "docmodel/docmodel_api.h"

struct PDRes;
struct PDResTree;
struct RTStm;

// --- Building --------------------------------------------------------------------------

// PDResTreeCreate creates a tree for one page, and PDResTreeAdd adds another page to it. If PDResTreeAdd
// raises an error, for example because data of the file is missing, the tree keeps what it has. Adding the
// page again then completes it.
VELX_API PDResTree* PDResTreeCreate(PDPage* page);
VELX_API void PDResTreeAdd(PDResTree* tree, PDPage* page);
VELX_API void PDResTreeAddAnnots(PDResTree* tree, PDPage* page); // adds what the annotations use
VELX_API void PDResTreeDestroy(PDResTree* tree);                 // null is ignored

struct PDResTreeDestroyer {
    void operator()(PDResTree* tree) const { PDResTreeDestroy(tree); }
};
using PDResTreePtr = std::unique_ptr<PDResTree, PDResTreeDestroyer>;

// --- Entries ---------------------------------------------------------------------------

VELX_API PDRes* PDResFromLumObj(LumObj obj, PDResTree* tree); // null if the object has no entry
VELX_API PDRes* PDResTreeGetRoot(PDResTree* tree);

// These functions return the object of an entry, its category, and the first page that was found to use it.
// For a null entry, they return null, kNoAtom and 0. The category tells how the object was used there: Page,
// a key of a Resources dictionary, HT, TransferFunction, SpotFunction, UCR or TintTransform.
VELX_API LumObj PDResGetLumObj(const PDRes* entry);
VELX_API RTAtom PDResGetCategoryName(const PDRes* entry);
VELX_API int32_t PDResGetPageNum(const PDRes* entry);

// Returns whether only one page uses the entry.
VELX_API RTBool PDResJustOnePage(const PDRes* entry);

// Returns how many bytes the images in an entry and below it had when they were last counted. An image is
// counted once for each path that leads to it. An image XObject is counted as if it had one color component.
// The sum is never greater than INT32_MAX.
VELX_API int32_t PDResImageBytes(const PDRes* entry);
VELX_API int32_t PDResTreeCountImageBytes(PDResTree* tree); // counts them; returns those of the root

// --- Enumerating -----------------------------------------------------------------------
//
// These functions call a procedure for the entries of a tree until it returns false. PDResTreeEnum and
// PDResTreeEnumInOrder count the bytes of the images before they begin.

using PDResEnumProc = RTBool (*)(PDRes* entry, RTWord clientData);

// Calls `procedure` for the entries of a category, or for all entries if `category` is kNoAtom, in the order
// in which they were found. Returns true.
VELX_API RTBool PDResTreeEnum(PDResTree* tree, RTAtom category, PDResEnumProc procedure, RTWord clientData);
// Calls `procedure` once for each entry, after the entries that it uses. Begins with the page that was added
// last. Returns false if the procedure has ended the enumeration.
VELX_API RTBool PDResTreeEnumInOrder(PDResTree* tree, PDResEnumProc procedure, RTWord clientData);
// Calls `procedure` once for the entry of each resource that a page uses, and last for the entry of the page
// itself. If a resource uses others, their entries come first. Returns true.
VELX_API RTBool PDResTreeEnumPageInOrder(PDResTree* tree, int32_t page, PDResEnumProc procedure,
                                         RTWord clientData);

// Writes an entry and its descendants to `stm` as PostScript comments, with a line for each path to an entry.
// Raises kErrorListFull after a million lines.
VELX_API void DumpPDResTree(const PDRes* entry, RTStm* stm);
