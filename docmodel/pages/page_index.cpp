/*
 * Looks up pages by index and indexes by page, using the Count of the nodes as long as it leads to
 * a page, and a plain list of the pages otherwise. Find goes down from the root through
 * FindByCounts and StepToward. If that fails, it calls ListPages, and from then on the list
 * answers until Forget is called. IndexOf and HolderOf go the other way, up along Parent. A
 * StepLimit ends these walks if the nodes form a ring.
 */
#include "docmodel/pages/page_index.h"

#include "docmodel/pages/page_nodes.h"
#include "objects/storage/store.h"

#include <algorithm>

// If a node has more than this number of kids, and its Count is equal to the number of kids, each kid is
// assumed to be a page. Then the kids in front of the wanted page need not be read.
static constexpr int32_t kLargeNode = 256;

LumObj PDPageIndex::Find(LumObj root, int32_t index) {
    if (!list_) {
        if (std::optional<LumObj> page = FindByCounts(root, index)) return *page;
        ListPages(root);
    }
    return index >= 0 && index < int32_t(list_->size()) ? (*list_)[size_t(index)] : LumObj();
}

std::optional<LumObj> PDPageIndex::FindByCounts(LumObj root, int32_t index) {
    LumObj node = root;
    int32_t before = 0;
    size_t depth = 0;
    for (StepLimit steps(LumObjGetDoc(root)); steps.Next() && depth < kDeep; depth++) {
        const LumObj kids = PDKidsOf(node);
        if (LumObjIsNull(kids)) {
            // Cuts the path so that its last step leads to this page. IsPageCount relies on that.
            path_.resize(depth);
            const LumObj page = PDOfType(node, kLumDict);
            // The counts are believed only if they add up to exactly this index. A page below the
            // root without a Parent is refused too, because it would inherit nothing; ListPages
            // gives it one.
            if (before != index || LumObjIsNull(page) || (depth > 0 && LumObjIsNull(PDParentOf(page)))) break;
            return page;
        }
        const std::optional<Step> step = StepToward(index, node, kids, before, depth);
        if (!step) break;
        path_.resize(depth);
        path_.push_back(*step);
        before = step->before;
        node = LumArrayGet(kids, step->position);
    }
    return {};
}

std::optional<PDPageIndex::Step> PDPageIndex::StepToward(int32_t index, LumObj node, LumObj kids,
                                                         int32_t first, size_t depth) const {
    Step step = {node, PDCountOf(node), LumArrayLength(kids), first, 0, first};
    // With 300 kids, Count 300 and 2 pages in front of the node, index 150 is kid 148.
    if (step.kids > kLargeNode && step.kids == step.count && index - first < step.kids &&
        PDCountOf(LumArrayGet(kids, index - first)) == 1) {
        step.position = index - first;
        step.before = index;
        return step;
    }
    if (depth < path_.size()) {
        const Step& last = path_[depth];
        if (LumObjEqual(last.node, node) && last.count == step.count && last.kids == step.kids &&
            last.first == first && last.before <= index)
            step = last;
    }
    // For kids with the counts 3 and 1, index 3 is not among the first 3 pages, so `before`
    // becomes 3. Then 3 - 3 is less than 1, and the second kid is taken. Negative counts add
    // nothing.
    for (; step.position < step.kids; step.position++) {
        const int32_t pages = PDCountOf(LumArrayGet(kids, step.position));
        if (index - step.before < pages) return step;
        step.before += std::max(pages, 0);
    }
    return {};
}

bool PDPageIndex::IsPageCount(LumObj root, int32_t count) {
    if (list_) return int32_t(list_->size()) == count;
    return FindByCounts(root, count - 1) &&
           std::ranges::all_of(path_, [](const Step& step) { return step.position == step.kids - 1; });
}

int32_t PDPageIndex::IndexOf(LumObj page) {
    if (LumObjIsNull(page)) return -1;
    if (list_) {
        auto place = std::ranges::find_if(*list_, [=](LumObj other) { return LumObjEqual(page, other); });
        return place == list_->end() ? -1 : int32_t(place - list_->begin());
    }
    if (LumObjIsNull(PDParentOf(page))) return -1;
    int64_t index = 0;
    StepLimit steps(LumObjGetDoc(page));
    // Each level adds the pages of the siblings in front of `node`, until a node has no Parent.
    for (LumObj node = page, parent; !LumObjIsNull(parent = PDParentOf(node)); node = parent) {
        const LumObj kids = PDKidsOf(parent);
        const int32_t position = LumObjIsNull(kids) ? -1 : LumArrayFind(kids, node);
        if (position < 0 || !steps.Next()) return -1;
        if (const int32_t count = LumArrayLength(kids); count > kLargeNode && count == PDCountOf(parent)) {
            index += position;
        } else {
            for (int32_t i = 0; i < position; i++) {
                const int32_t pages = PDCountOf(LumArrayGet(kids, i));
                // Empty siblings don't raise `index`, so kMaxPages would not end a long row of
                // them. They use up steps instead.
                if (pages <= 0 && !steps.Next()) return -1;
                index += std::max(pages, 0);
            }
        }
        if (index >= kMaxPages) return -1;
    }
    return int32_t(index);
}

LumObj PDPageIndex::HolderOf(LumObj node, RTAtom key) {
    auto& known = holders_[key];
    std::vector<LumObj> passed;
    StepLimit steps(LumObjGetDoc(node));
    for (; !LumObjIsNull(node) && !LumDictKnown(node, key);
         node = steps.Next() ? PDParentOf(node) : LumObj()) {
        // The stored holder can be null, which means that the search found none.
        if (const auto found = known.find(node); found != known.end()) {
            node = found->second;
            break;
        }
        passed.push_back(node);
    }
    if (passed.size() > kDeep)
        for (const LumObj each : passed) known[each] = node;
    return node;
}
