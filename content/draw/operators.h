// Each of these installs the execute procedures of a group of operators.
// Internal to content/draw.
#pragma once

void PDSetColorOperators();   // cs g rg k sc scn and their like
void PDSetPathOperators();    // everything that paints or clips
void PDSetXObjectOperators(); // Do
void PDSetImageOperators();   // BI
void PDSetShadingOperators(); // sh
