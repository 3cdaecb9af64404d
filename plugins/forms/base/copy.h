// Deep copies of objects, within a document or into another one. Objects that are reached twice, or in a
// cycle, are copied once. Damaged or too deeply nested data gives the null object.
#pragma once

#include "objects/object.h"

namespace forms {

// With `keep`, indirect objects that belong to the target already are shared, not copied.
LumObj FormsCopyObject(LumDoc* target, bool keep, LumObj obj);
// The same, but only those are shared that the filter accepts.
LumObj FormsCopyObjectFiltered(LumDoc* target, bool (*share)(LumObj obj), LumObj obj);

// Copies the entries that the destination lacks. Without `keep`, only fields and
// widgets are shared.
void FormsDictFillMissing(LumObj source, LumObj destination, bool keep);
// Gives a field its own copies of its indirect values, such as appearances and actions.
void FormsDictUnshare(LumObj dict);

} // namespace forms
