// Reads and repairs page trees with wrong counts, cycles, or missing nodes.
#include "docmodel/pages/page_index.h"
#include "docmodel/pages/page_nodes.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/quiet_change.h"
#include "objects/storage/store.h"

#include <unordered_set>

namespace {

// Visits the nodes of a page tree in the order of the pages, and enters each only once. Ends when there are
// more than kMaxPages pages. Kids that are not dictionaries count as pages.
class PageTreeWalk {
public:
    virtual ~PageTreeWalk() = default;

    void Run(LumObj root) {
        StepLimit steps(LumObjGetDoc(root)); // counts the nodes, but not the pages
        bool ended = false;
        Enter(root);
        while (!path_.empty()) {
            Place& place = path_.back();
            if (place.position == LumArrayLength(place.kids) || ended || pages_ > kMaxPages) {
                const Place left = place;
                path_.pop_back();
                Leave(left.node, pages_ - left.pagesBefore);
                continue;
            }
            const LumObj node = place.node, kid = LumArrayGet(place.kids, place.position++);
            const bool isNode = !LumObjIsNull(PDKidsOf(kid));
            if (isNode) ended = !steps.Next();
            if (isNode && entered_.contains(kid)) continue;
            if (!LumObjIsNull(PDOfType(kid, kLumDict))) Meet(kid, node, isNode);
            if (isNode) {
                Enter(kid);
            } else {
                pages_++;
                Leaf(kid);
            }
        }
    }

protected:
    virtual void Meet(LumObj kid, LumObj parent, bool isNode) = 0; // only called for dictionaries
    virtual void Leaf(LumObj) {}
    virtual void Leave(LumObj /*node*/, int32_t /*pages*/) {}

private:
    struct Place {
        LumObj node, kids;
        int32_t position, pagesBefore;
    };

    void Enter(LumObj node) {
        entered_.insert(node);
        path_.push_back({node, PDKidsOf(node), 0, pages_});
    }

    std::vector<Place> path_;
    std::unordered_set<LumObj, LumObjHasher, LumObjSame> entered_;
    int32_t pages_ = 0;
};

class CountFixer : public PageTreeWalk {
    void Meet(LumObj kid, LumObj parent, bool isNode) override {
        LumDictPut(kid, atom::Parent, parent);
        SetType(kid, isNode);
    }
    void Leave(LumObj node, int32_t pages) override {
        LumDictPut(node, atom::Count, LumDirectInteger(pages));
        SetType(node, true);
    }
    static void SetType(LumObj node, bool isNode) {
        if (!LumDictKnown(node, atom::Type))
            LumDictPut(node, atom::Type, LumDirectName(isNode ? atom::Pages : atom::Page));
    }
};

// Lists the pages of a tree. Pages and nodes without a Parent get one. Otherwise they would inherit nothing.
class PageLister : public PageTreeWalk {
public:
    std::vector<LumObj> pages;

private:
    void Meet(LumObj kid, LumObj parent, bool) override {
        if (LumObjIsNull(PDParentOf(kid))) LumDictPut(kid, atom::Parent, parent);
    }
    void Leaf(LumObj page) override { pages.push_back(PDOfType(page, kLumDict)); }
};

} // namespace

void PageTreeFixCounts(LumObj root) {
    if (!LumObjIsNull(PDKidsOf(root))) CountFixer().Run(root);
}

int32_t PDPageIndex::ListPages(LumObj root) {
    PageLister lister;
    if (!LumObjIsNull(PDKidsOf(root))) {
        PDQuietChange quiet(LumObjGetDoc(root));
        lister.Run(root);
    } else if (LumObjIs(root, kLumDict)) {
        lister.pages.push_back(root);
    }
    path_.clear();
    list_ = std::move(lister.pages);
    return int32_t(list_->size());
}
