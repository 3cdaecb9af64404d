// Converts numbers to decimal text and back. The decimal separator is a point in every locale.
#pragma once

#include "platform/control/api.h"
#include "support/double_matrix.h"

// Writes `x` to `buffer` as decimal text, with at most `decimals` digits after the point (0 to 9) and without
// trailing zeros. `size` includes the terminating zero. A text that does not fit is cut off. Returns the
// address of the terminating zero.
VELX_API char* FixedToCString(Fixed x, char* buffer, int32_t size, int16_t decimals);

// Reads a decimal number, which may follow white space. A number that is out of range becomes kFixedMax or
// kFixedMin.
VELX_API Fixed CStringToFixed(const char* text);
// Reads a decimal number that may be too large or too precise for a Fixed. There must be no white space in
// front of it.
VELX_API double CStringToDouble(const char* text);

// Restores the exact scale factors of a matrix that was read from decimal text. As a Fixed, 0.1 becomes
// 0.100006, which moves the far end of a page by 0.05 points. So each factor is replaced by the shortest
// decimal number that becomes the same Fixed. Powers of 2 do not change.
VELX_API FloatMatrix FixedMatrixAsWritten(const FixedMatrix& matrix);
// Restores the exact scale factors of a matrix that was read from decimal text, if they were rounded to a
// Fixed. For example, 0.100006 becomes 0.1 again. Powers of 2 do not change. Factors that are larger or more
// precise than a Fixed were not rounded, and do not change either.
VELX_API DoubleMatrix DoubleMatrixAsWritten(const DoubleMatrix& matrix);
