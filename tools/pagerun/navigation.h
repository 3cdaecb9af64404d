// Prints the outline, annotations, articles and transitions of a document, for the command pagerun info
// --all.
#pragma once

struct PDDoc;

void ShowNavigation(PDDoc* doc);
