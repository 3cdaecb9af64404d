// A tree of the resources that pages use, and of the resources that these use in turn.
//
//     PDResTreePtr tree(PDResTreeCreate(firstPage));
//     PDResTreeAdd(tree.get(), secondPage);
//     PDResTreeEnumInOrder(tree.get(), Define, job);    // each one once, ahead of its users
//
// Each object has one entry. The pages are below the root, and below each entry are the resources that it
// uses. In a circle of references, the last link is left out. A resource counts as used if a dictionary names
// it, whether the content draws it or not.
//
// Entries are valid as long as their tree, and their objects as long as the document.
#pragma once

#include "docmodel/docmodel_api.h"

struct PDRes;
struct PDResTree;
struct RTStm;

// --- Building --------------------------------------------------------------------------

// PDResTreeCreate creates a tree with the resources of one page. PDResTreeAdd adds another page to an
// existing tree. If PDResTreeAdd raises an error, for example because data of the file is missing, call it
// again for the same page to complete the tree.
VELX_API PDResTree* PDResTreeCreate(PDPage* page);
VELX_API void PDResTreeAdd(PDResTree* tree, PDPage* page);
VELX_API void PDResTreeAddAnnots(PDResTree* tree, PDPage* page);
VELX_API void PDResTreeDestroy(PDResTree* tree); // null is ignored

struct PDResTreeDestroyer {
    void operator()(PDResTree* tree) const { PDResTreeDestroy(tree); }
};
using PDResTreePtr = std::unique_ptr<PDResTree, PDResTreeDestroyer>;

// --- Entries ---------------------------------------------------------------------------

VELX_API PDRes* PDResFromLumObj(LumObj obj, PDResTree* tree); // null if the object has no entry
VELX_API PDRes* PDResTreeGetRoot(PDResTree* tree);

// These functions return the object of an entry, its category, and the first page that was found to use it.
// For a null entry, they return null, kNoAtom and 0. The category is Page, a key of a Resources dictionary,
// HT, TransferFunction, SpotFunction, UCR or TintTransform.
VELX_API LumObj PDResGetLumObj(const PDRes* entry);
VELX_API RTAtom PDResGetCategoryName(const PDRes* entry);
VELX_API int32_t PDResGetPageNum(const PDRes* entry);

VELX_API RTBool PDResJustOnePage(const PDRes* entry);

// Returns how many bytes the images in an entry and below it had when they were last counted, at most
// INT32_MAX. An image is counted once for each path to it in the tree, for example twice if two forms use it.
// An image XObject is counted as if it had one color component.
VELX_API int32_t PDResImageBytes(const PDRes* entry);
// Counts the bytes of the images in and below each entry again. Returns the number of bytes in the whole
// tree.
VELX_API int32_t PDResTreeCountImageBytes(PDResTree* tree);

// --- Enumerating -----------------------------------------------------------------------
//
// These functions call a procedure for the entries of a tree until it returns false. PDResTreeEnum and
// PDResTreeEnumInOrder first count the bytes of the images.

using PDResEnumProc = RTBool (*)(PDRes* entry, RTWord clientData);

// Calls `procedure` for the entries of a category, or for all if `category` is kNoAtom, in the order in which
// they were found. Returns true.
VELX_API RTBool PDResTreeEnum(PDResTree* tree, RTAtom category, PDResEnumProc procedure, RTWord clientData);
// Calls `procedure` once for each entry. If an entry uses other entries, these come before it. The page that
// was added last and its resources come first. Returns false if the procedure has returned false.
VELX_API RTBool PDResTreeEnumInOrder(PDResTree* tree, PDResEnumProc procedure, RTWord clientData);
// Calls `procedure` once for each resource that the page `page` uses, and then for the page. If a resource
// uses other resources, these come before it. Always returns true.
VELX_API RTBool PDResTreeEnumPageInOrder(PDResTree* tree, int32_t page, PDResEnumProc procedure,
                                         RTWord clientData);

// Writes an entry and its descendants to `stm`, each in a line of its own, as PostScript comments. An entry
// that several others use is written below each of them. Raises kErrorListFull after a million lines.
VELX_API void DumpPDResTree(const PDRes* entry, RTStm* stm);
