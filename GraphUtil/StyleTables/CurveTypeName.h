#pragma once
#include "GNodes/Curves/CurveType.h"

class AString;

void getCurveTypeStr(CurveType type, AString& name);   // "Hermite spline". An unknown kind gives a warning and "Unknown"
