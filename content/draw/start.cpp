/*
 * Installs the drawing operators of content/draw, and disposes of the image cache when painting
 * stops.
 */
#include "content/draw/draw.h"

#include "content/draw/images.h"
#include "content/draw/operators.h"

void PDDrawStartPainting() {
    PDSetColorOperators();
    PDSetPathOperators();
    PDSetXObjectOperators();
    PDSetImageOperators();
    PDSetShadingOperators();
}

void PDDrawStopPainting() { PDImageCacheDispose(); }
