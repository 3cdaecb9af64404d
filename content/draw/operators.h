// These functions register the execute procedures of groups of operators.
// Internal to content/draw.
#pragma once

void PDSetColorOperators();   // cs g rg k sc scn, and the same for strokes
void PDSetPathOperators();    // all operators that paint or clip a path
void PDSetXObjectOperators(); // Do
void PDSetImageOperators();   // BI
void PDSetShadingOperators(); // sh
