#pragma once
#include <cstddef>

using Err = int;  // 0 is success
inline constexpr Err ErrNone = 0,
                     ErrFailed = 1,  // a step of the work failed; not found
    ErrParallel = 2,
                     ErrNothingToSolve = 3,  // every coefficient is 0
    ErrInvalidInput = 5,
                     ErrDegenerate = 6,  // degenerate, or the answer isn't unique
    ErrNotAvailable = 7,                 // not for this kind of object
    ErrEmptyRange = 9,                   // a parameter of an empty range, or outside it
    ErrNotListed = 11, ErrNoConvergence = 12, ErrUndecided = 15, ErrCancelled = 42, ErrBudgetSpent = 55,
                     ErrOutOfBounds = 83,  // ran off an end
    ErrNotProvided = 87,                   // an evaluation mode that the function hasn't got
    ErrSingular = 104;                     // singular parameters inside
