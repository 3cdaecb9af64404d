// Fixed numbers as decimal text, with a point whatever the locale.
#pragma once

#include "platform/control/api.h"
#include "support/double_matrix.h"

// At most the given number of decimals (0 to 9), rounded, without trailing zeros. `size` counts the
// terminating zero, whose address is returned; a text that does not fit is cut.
VELX_API char* FixedToCString(Fixed x, char* buffer, int32_t size, int16_t decimals);

// Skips white space; what does not fit gives kFixedMax or kFixedMin.
VELX_API Fixed CStringToFixed(const char* text);
VELX_API double CStringToDouble(const char* text); // of a number that is too large for that

// Restores the scale factors of a matrix that was read from text: chooses the shortest decimal
// numbers that would have been read as the same values. 0.1 is read as 0.100006, which moves the far
// end of a page by 0.05 points.
VELX_API FloatMatrix FixedMatrixAsWritten(const FixedMatrix& matrix);
// Far away every digit counts that a factor has beyond 16.16.
VELX_API DoubleMatrix DoubleMatrixAsWritten(const DoubleMatrix& matrix, bool isFar);
