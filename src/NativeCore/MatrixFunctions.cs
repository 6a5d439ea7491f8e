/*
 * Applies the engine's matrix arithmetic to memory of native callers, who must pass valid
 * pointers, since nothing here checks for null.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;

namespace NativeCore;

/// <summary>4 x 4 matrices in the engine's layout. The target may be one of the sources.</summary>
static unsafe class MatrixFunctions
{
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void Invert(Matrix4x4* target, Matrix4x4* matrix) => *target = matrix->inverse;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void Multiply(Matrix4x4* target, Matrix4x4* left, Matrix4x4* right) => *target = *left * *right;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void MovePoints(Vector3* target, Matrix4x4* matrix, Vector3* points, int count)
    {
        // Each point is read before its slot is written, so target and points may be the same
        // array. A count of 0 or less writes nothing.
        for (int i = 0; i < count; i++) target[i] = matrix->MultiplyPoint3x4(points[i]);
    }
}
