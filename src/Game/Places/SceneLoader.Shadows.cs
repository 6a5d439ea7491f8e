using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using ZUVovadar;

namespace PlumeGame;

partial class SceneLoader
{
    /// <summary>Of a place without a sun.</summary>
    static readonly Vector3 s_usualLight = new(0.70710677f, -0.70710677f, 0);

    /// <summary>Has the shadows of models fall as the light of the open place does.</summary>
    public static void SetupShadowRenderer()
    {
        if (ShadowRenderer.sharedInstance is not { } shadows) return;
        shadows.ResetCullingDistance();
        shadows.ResetProjectDirection();
        shadows.RefreshShaderKeywords();
        Light? sun = Array.Find(EngineObject.FindObjectsOfType<Light>(), static light => light.type == LightType.Directional);
        Vector3 direction = sun != null ? sun.transform.forward : s_usualLight;
        if (sun != null)
        {
            ULogFile.Shared.instance.Log("Light for ShadowRenderer: direction = {0}", direction);
            Mark(sun.gameObject);
        }
        shadows.UpdateProjectDirection(direction, sun != null ? sun.transform : null);
        if (shadows.enabled)
        {
            foreach (SceneObjectCache cache in SceneObjectCache.sharedInstances) cache.ActiveShadowReceivers(true);
        }
        shadows.RefreshInstancedShadowReceivers(shadows.enabled);
    }

    /// <summary>Another light of this kind takes its place while it shines.</summary>
    static void Mark(GameObject sun)
    {
        if (sun.TryGetComponent(out GOU_CustomTag? _)) return;
        sun.AddComponent<GOU_CustomTag>().customTag = "Light_Scene";
        EngineUtils.RequireComponent<GOU_GameObjectMutex>(sun);
    }
}
