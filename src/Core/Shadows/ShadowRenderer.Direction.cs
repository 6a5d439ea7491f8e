using System;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

// Shadows lean towards the light, but never far: a low sun would throw them out of the picture.
partial class ShadowRenderer
{
    public const float MaxProjAngleDeg = 30, DefaultProjAngleDeg = 45;

    public void ResetProjectDirection() => transform.rotation = Quaternion.AngleAxis(DefaultProjAngleDeg, Vector3.right);

    /// <summary>Takes the direction of the light, else that of the scene's sun, else the given one. False without any light.</summary>
    public bool UpdateProjectDirection(Vector3? direction, Transform? light)
    {
        bool isGiven = light != null;
        if (!isGiven) light = FindSun();
        Vector3 wanted = light != null ? light.forward : (direction ?? new Vector3(1, -1, 0)).normalized;
        if (!isGiven && light != null) ULogFile.Shared.instance.Log("Light for ShadowRenderer: direction = {0}", wanted);
        float angle = Math.Clamp(Vector3.Angle(wanted, Vector3.down), 0, MaxProjAngleDeg);
        Vector3 axis = Vector3.Cross(Vector3.down, wanted).normalized;
        transform.forward = Quaternion.AngleAxis(angle, axis) * Vector3.down;
        ULogFile.Shared.instance.Log("ShadowRenderer: direction = {0}", transform.forward);
        return light != null;
    }

    static Transform? FindSun()
    {
        Light? sun = Array.Find(FindObjectsOfType<Light>(), static light => light.type == LightType.Directional);
        return sun != null ? sun.transform : null;
    }
}
