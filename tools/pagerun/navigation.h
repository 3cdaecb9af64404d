// pagerun info --all: the outline, annotations, articles and transitions of a document.
#pragma once

struct PDDoc;

void ShowNavigation(PDDoc* doc);
