// Deep copies of objects, within a document or into another one. Objects that are reached twice, or in a
// cycle, are copied once. The copy of damaged or too deeply nested data is null.
#pragma once

#include "objects/object.h"

namespace forms {

// Returns a deep copy of `obj` for the document `target`. `obj` can belong to this or another document. If
// `keep` is true, indirect objects that already belong to `target` are not copied: the copy refers to the
// same objects.
LumObj FormsCopyObject(LumDoc* target, bool keep, LumObj obj);
// Like FormsCopyObject, but `share` decides for each indirect object that already belongs to `target`. If it
// returns true, the copy refers to the same object. If `share` is null, all objects are copied.
LumObj FormsCopyObjectFiltered(LumDoc* target, bool (*share)(LumObj obj), LumObj obj);

// Copies the entries of `source` that `destination` lacks, with all objects to which they refer. But indirect
// objects that already belong to the document of `destination` can be shared instead of copied. If `keep` is
// true, all of them are shared, otherwise only fields, widgets and pages.
void FormsDictFillMissing(LumObj source, LumObj destination, bool keep);
// Gives a field its own copies of indirect values that other fields may share, such as appearances and
// actions.
void FormsDictUnshare(LumObj dict);

} // namespace forms
