// Deep copies of objects, within a document or into another one. Objects that are reached twice, or in a
// cycle, are copied once. The copy of damaged or too deeply nested data is null.
#pragma once

#include "objects/object.h"

namespace forms {

// Returns a deep copy of `obj` for the document `target`. If `keep` is true, the indirect objects of `target`
// are shared, not copied.
LumObj FormsCopyObject(LumDoc* target, bool keep, LumObj obj);
// Returns a deep copy of `obj` for the document `target`. The indirect objects of `target` for which `share`
// returns true are shared. If `share` is null, all are copied.
LumObj FormsCopyObjectFiltered(LumDoc* target, bool (*share)(LumObj obj), LumObj obj);

// Copies the entries of `source` that `destination` lacks. If `keep` is true, indirect objects of the same
// document are shared, not copied. If `keep` is false, only fields, widgets and pages are shared.
void FormsDictFillMissing(LumObj source, LumObj destination, bool keep);
// Gives a field its own copies of indirect values that other fields may share, such as appearances and
// actions.
void FormsDictUnshare(LumObj dict);

} // namespace forms
