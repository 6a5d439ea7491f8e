using System;
using System.Collections.Generic;

namespace Engine;

public sealed partial class Camera
{
    /// <summary>Enabled cameras of active objects, by creation.</summary>
    static readonly List<Camera> s_enabled = [];

    internal static List<Camera> Enabled => s_enabled;

    /// <summary>The first enabled camera tagged "MainCamera".</summary>
    public static Camera? main
    {
        get
        {
            foreach (var camera in s_enabled)
                if (camera.CompareTag("MainCamera")) return camera;
            return null;
        }
    }

    public static int allCamerasCount => s_enabled.Count;
    public static Camera[] allCameras => [.. s_enabled];

    /// <summary>Fills the array with the enabled cameras in the order of their creation; returns how many were written.</summary>
    public static int GetAllCameras(Camera[] cameras)
    {
        int count = Math.Min(cameras.Length, s_enabled.Count);
        s_enabled.CopyTo(0, cameras, 0, count);
        return count;
    }

    internal override void EngineEnable()
    {
        int place = s_enabled.Count;
        while (place > 0 && s_enabled[place - 1].instanceId > instanceId) place--;
        s_enabled.Insert(place, this);
    }

    internal override void EngineDisable() => s_enabled.Remove(this);
}
