// Builds resource trees. A depth-first search from a page visits each entry once.
//
// An entry gets its children after all resources that it uses have been visited. A resource that is still
// being visited at that time is part of a circle of references. It does not become a child, so that the tree
// has no cycles. The search is not recursive, because it can become very deep.
#include "docmodel/navigation/annotations.h"
#include "docmodel/resources/resource_records.h"
#include "objects/containers.h"

#include <algorithm>

namespace {

using Entries = PDRes::List;

class Walk {
public:
    Walk(PDResTree* tree, PDPage* page) : tree_(*tree), pageNum_(PDPageGetNumber(page)) {
        // If a damaged file has listed the page as a resource, the tree already has an entry for it with
        // another category. The page then gets a second entry.
        const LumObj dict = PDPageGetLumObj(page);
        page_ = PDResFromLumObj(dict, tree);
        if (page_ && page_->category == atom::Page) return;
        page_ = Enter({dict, atom::Page});
        tree_.root.children.push_back(tree_.Share({page_}));
    }

    // If an error has ended the walk, resets the unfinished entries, so that the next Walk visits them again.
    ~Walk() {
        for (const Step& step : steps_) step.entry->state = PDRes::Entered;
    }

    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

    // Adds the resources in a Resources dictionary of the page, and all resources that these use.
    void AddResources(LumObj resources) {
        if (!LumObjIs(resources, kLumDict)) return;
        steps_.push_back({page_, ItemsOf(resources)});
        while (!steps_.empty()) {
            Step& step = steps_.back();
            if (step.next == step.uses->size()) {
                Finish(step);
                steps_.pop_back();
            } else if (PDRes* used = (*step.uses)[step.next++]; IsNew(used)) {
                Begin(used);
            }
        }
    }

    // Marks the entries that the page shares with other pages: those that were first found on another page,
    // and everything below them.
    void NoteSharing() {
        const Entries below = tree_.Below(page_);
        std::for_each(below.rbegin(), below.rend(), [&](PDRes* entry) {
            if (entry->pageNum != pageNum_) entry->justOnePage = false;
            for (const Entries* list : entry->children)
                for (PDRes* child : *list) child->justOnePage &= entry->justOnePage;
        });
    }

private:
    struct Step {
        PDRes* entry;
        const Entries* uses;
        size_t next = 0;
    };

    bool WantsEverything() const { return tree_.scope == PDResScope::Everything; }

    // Returns whether an entry still has to be visited. Returns false for an entry with the category Page. A
    // damaged file can list a page as a resource, but Link leaves out entries that were not visited. So an
    // entry with this category never becomes a child of a resource.
    static bool IsNew(const PDRes* entry) {
        return entry->state == PDRes::Entered && entry->category != atom::Page;
    }

    PDRes* Enter(const PDResUse& use) {
        const LumObj obj = LumObjIsNull(use.obj) ? LumObj() : use.obj;
        tree_.entries.push_back({.obj = obj, .category = use.category, .pageNum = pageNum_});
        return tree_.byObject[obj] = &tree_.entries.back();
    }

    // Returns whether the resource `use` needs a second entry, although its object already has the entry
    // `known`. This is the case if `use` is a font, `known` has another category, and the tree is for a list
    // of fonts (PDResScope::Fonts). This list contains only entries with the category Font, so the font would
    // be missing.
    //
    // For example, all missing objects share one entry. If a missing XObject was found before a missing font,
    // this entry has the category XObject.
    bool HidesFont(const PDRes& known, const PDResUse& use) const {
        return !WantsEverything() && use.category == atom::Font && known.category != atom::Font;
    }

    const Entries* EntriesFor(const PDResUses& uses) {
        Entries entries;
        for (const PDResUse& use : uses) {
            PDRes* known = PDResFromLumObj(use.obj, &tree_);
            entries.push_back(known && !HidesFont(*known, use) ? known : Enter(use));
        }
        return tree_.Share(std::move(entries));
    }

    // Returns the entries of a Resources dictionary, which is read only once. If only fonts are wanted, a
    // second call for the same dictionary returns no entries, because they have been visited already.
    const Entries* ItemsOf(LumObj resources) {
        const Entries*& items = tree_.items[resources];
        if (!items) return items = EntriesFor(PDResItemsOf(resources, tree_.scope));
        return WantsEverything() ? items : EntriesFor({});
    }

    void Begin(PDRes* entry) {
        const PDResUse resource = {entry->obj, entry->category};
        if (WantsEverything())
            entry->ownImageBytes = int32_t(std::min<int64_t>(PDResOwnImageBytes(resource), INT32_MAX));
        const LumObj resources = PDResOwnResources(resource);
        const Entries* uses = !LumObjIsNull(resources)
                                  ? ItemsOf(resources)
                                  : EntriesFor(WantsEverything() ? PDResPartsOf(resource) : PDResUses());
        steps_.push_back({entry, uses});
        entry->state = PDRes::BeingWalked;
    }

    void Finish(const Step& step) {
        if (WantsEverything()) Link(step.entry, *step.uses);
        if (step.entry != page_) step.entry->state = PDRes::Walked;
    }

    // Makes the entries in `uses` children of `user`. Leaves out entries that are below `user` already, and
    // those that are still being visited.
    void Link(PDRes* user, const Entries& uses) {
        if (uses.empty()) return;
        Entries children, below = tree_.Below(user);
        for (PDRes* used : uses) {
            if (used->state != PDRes::Walked || used->visitStamp == tree_.stamp) continue;
            children.push_back(used);
            tree_.Collect(used, &below);
        }
        if (!children.empty()) user->children.push_back(tree_.Share(std::move(children)));
    }

    PDResTree& tree_;
    const int32_t pageNum_;
    PDRes* page_;
    std::vector<Step> steps_; // from the page down to the entry that is being visited
};

} // namespace

PDResTree* PDResTreeCreate(PDPage* page) {
    PDResTreePtr tree(new PDResTree(PDResScope::Everything));
    PDResTreeAdd(tree.get(), page);
    tree->root.pageNum = PDPageGetNumber(page);
    return tree.release();
}

void PDResTreeAdd(PDResTree* tree, PDPage* page) {
    PDPageValidate(page);
    Walk walk(tree, page);
    walk.AddResources(PDPageGetLumResources(page));
    walk.NoteSharing();
}

void PDResTreeAddAnnots(PDResTree* tree, PDPage* page) {
    const int32_t count = PDPageGetNumAnnots(page);
    Walk walk(tree, page);
    for (int32_t i = 0; i < count; i++) {
        LumObj appearance;
        if (PDAnnotGetAppearance(PDPageGetAnnot(page, i), &appearance))
            walk.AddResources(LumDictGet(appearance, atom::Resources));
    }
    walk.NoteSharing();
}

void PDResTreeDestroy(PDResTree* tree) { delete tree; }
