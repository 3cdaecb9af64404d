// Each of these functions registers the execute procedures of a group of operators.
// Internal to content/draw.
#pragma once

void PDSetColorOperators();   // cs g rg k sc scn, and the same for strokes
void PDSetPathOperators();    // all operators that paint or clip a path
void PDSetXObjectOperators(); // Do
void PDSetImageOperators();   // BI
void PDSetShadingOperators(); // sh
