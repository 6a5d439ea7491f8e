using System;
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
    /// <summary>The plane a·x + b·y + c·z + d = 0. Of a view, (a, b, c) has length 1 and points inwards.</summary>
    public struct GPlane
    {
        public float a, b, c, d;
    }

    /// <summary>Bit i stands for the plane at index i.</summary>
    [Flags]
    public enum FrustumPlaneMask { Left = 1, Right = 2, Top = 4, Bottom = 8, Near = 16, Far = 32, All = int.MaxValue }

    const FrustumPlaneMask _fpMash = FrustumPlaneMask.All;

    static Camera? _frameCalcedCamera;
    static int _frameCalcedFrustum;
    static readonly GPlane[] _fustrumPlanes = new GPlane[6];

    static void _GetCameraFrustumPlanes(GPlane[] planes, Camera camera, FrustumPlaneMask fustrumPlaneMask)
    {
        Mul(out Matrix4x4 clip, camera.projectionMatrix, camera.worldToCameraMatrix);
        Vector4 w = clip.GetRow(3);
        for (int i = 0; i < 6; i++)
        {
            if (((int)fustrumPlaneMask & 1 << i) == 0) continue;
            Vector4 row = clip.GetRow(i / 2);
            // Left, bottom and near are the sides of -w.
            Vector4 raw = i is 0 or 3 or 4 ? w + row : w - row;
            float scale = 1 / MathF.Sqrt(raw.x * raw.x + raw.y * raw.y + raw.z * raw.z);
            planes[i] = new GPlane { a = raw.x * scale, b = raw.y * scale, c = raw.z * scale, d = raw.w * scale };
        }
    }

    /// <summary>
    /// The planes of a camera, or of the main one, as they were when first asked for in this frame. The array is shared: it must not
    /// be changed, and another camera's planes may stand in it after the next call.
    /// </summary>
    public static GPlane[] GetCameraFrustumPlanes(out bool isok, Camera? userCamera = null)
    {
        if (userCamera == null) userCamera = EngineUtils.mainCamera;
        isok = userCamera != null;
        if (userCamera == null) return _fustrumPlanes;
        if (Time.frameCount != _frameCalcedFrustum || userCamera != _frameCalcedCamera || !Application.isPlaying)
        {
            _GetCameraFrustumPlanes(_fustrumPlanes, userCamera, _fpMash);
            (_frameCalcedCamera, _frameCalcedFrustum) = (userCamera, Time.frameCount);
        }
        return _fustrumPlanes;
    }

    /// <summary>False when the sphere lies wholly outside one of the four sides. Near and far are not asked.</summary>
    public static bool TestSphereWithPlanes(GPlane[] planes, in Vector3 center, float radius)
    {
        for (int i = 0; i < 4; i++)
        {
            GPlane plane = planes[i];
            if (plane.d + (center.x * plane.a + center.y * plane.b + center.z * plane.c) < -radius) return false;
        }
        return true;
    }

    /// <summary>The sphere against the main camera; false without one.</summary>
    public static bool TestSphereWithCameraFrustum(in Vector3 center, float radius)
    {
        GPlane[] planes = GetCameraFrustumPlanes(out bool isok);
        return isok && TestSphereWithPlanes(planes, center, radius);
    }
}
