using System;
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
    /// <summary>Scales to length 1; one that is almost zero stays as it is.</summary>
    public static void QNormalize(ref Quaternion q)
    {
        double length = Math.Sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
        if (length <= 1e-5f) return;
        double scale = 1 / length;
        q = new Quaternion((float)(q.x * scale), (float)(q.y * scale), (float)(q.z * scale), (float)(q.w * scale));
    }

    /// <summary>The shorter way round; t is not limited and the result not normalised.</summary>
    public static Quaternion Slerp(in Quaternion a, in Quaternion b, float t)
    {
        float dot = Quaternion.Dot(a, b), cosine = MathF.Abs(dot);
        float partA = 1 - t, partB = t;
        if (1 - cosine > 1e-6f)
        {
            float angle = MathF.Acos(cosine), scale = 1 / MathF.Sin(angle);
            partA = MathF.Sin((1 - t) * angle) * scale;
            partB = MathF.Sin(angle * t) * scale;
        }
        if (dot < 0) partB = -partB;
        return new Quaternion(b.x * partB + a.x * partA, b.y * partB + a.y * partA, b.z * partB + a.z * partA, b.w * partB + a.w * partA);
    }
}
