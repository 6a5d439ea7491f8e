/*
 * Sets of axes as bits that combine with |: X | Y is 1 | 2 = 3.
 */
using System;

namespace Morvek.Base;

[Flags]
public enum AxisMask { None = 0, X = 1, Y = 2, Z = 4, W = 8, XY = 3, XYZ = 7, XYZW = 15, ALL = 15 }
