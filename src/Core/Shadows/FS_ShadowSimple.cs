using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>
/// A round shadow: a square with a picture, thrown along the light onto the first thing below the object. All with the same material are drawn as one
/// mesh. A static one is thrown once.
/// </summary>
public class FS_ShadowSimple : CachedBehaviour
{
    public const float DefaultGirth = 0.7f, DefaultShadowHoverHeight = 0.015f;
    const string DefaultMaterial = "Assets/Resources/Default/Shadow/FS_ShadowMaterial.mat";
    /// <summary>The ray begins above the object, which may stand in the ground.</summary>
    const float RayStart = 0.125f;

    static readonly int s_blend = Shader.PropertyToID("_DstBlend"), s_color = Shader.PropertyToID("_Color");

    static Material? s_shadowMaterial;

    /// <summary>Higher above the ground there is no shadow.</summary>
    public float maxProjectionDistance = 1;
    /// <summary>Half the side of the square.</summary>
    public float girth = DefaultGirth;
    public float shadowHoverHeight = DefaultShadowHoverHeight;
    public LayerMask layerMask = -1;
    public Material? shadowMaterial;
    public bool isStatic;
    /// <summary>A lamp in place of a direction. In perspective, what is nearer to it has a larger shadow.</summary>
    public bool useLightSource, isPerspectiveProjection;
    public Transform? lightSource;
    public Vector3 lightDirection = Vector3.down;
    public bool doVisibilityCulling = true;

    readonly Vector3[] _corners = new Vector3[4];
    /// <summary>Of the model itself, whose shadow fades with it.</summary>
    Renderer? _body;

    /// <summary>In the world: front left and right, then back right and left.</summary>
    public ReadOnlySpan<Vector3> corners => _corners;
    /// <summary>Its alpha falls with the height, and is never more than that of the model.</summary>
    public Color color { get; private set; } = new(1, 1, 1, 0);
    public Vector3 normal { get; private set; }
    internal bool isThrown;

    /// <summary>Where a ray meets a plane; false behind its start, and with 0 for a ray along the plane.</summary>
    public static bool Raycast(Ray ray, Vector3 normal, Vector3 point, out float distance)
    {
        float towards = Vector3.Dot(ray.direction, normal);
        distance = MathF.Abs(towards) <= 0.0001f ? 0 : Vector3.Dot(point - ray.origin, normal) / towards;
        return distance != 0 && distance >= 0;
    }

    /// <summary>Throws the shadow. False when it falls on nothing, or out of sight, and for a model that cannot be seen.</summary>
    public bool CalculateShadowGeometry()
    {
        float opacity = FindOpacity();
        if (opacity <= 0) return false;
        Vector3 center = transform.position, light = GetLightDirection(center);
        if (light == Vector3.zero) return false;
        if (!Physics.Raycast(center + Vector3.up * RayStart, light, out RaycastHit hit, maxProjectionDistance, layerMask.value)) return false;
        float fade = 1 - (hit.distance - shadowHoverHeight) / maxProjectionDistance;
        if (fade < 0 || doVisibilityCulling && !isStatic && !MathLib.TestSphereWithCameraFrustum(hit.point, 1.5f * girth)) return false;
        (color, normal) = (new Color(1, 1, 1, MathF.Min(fade, opacity)), hit.normal);

        Vector3 plane = hit.point - light * shadowHoverHeight,
            forward = Flatten(transform.forward, transform.up, light) * girth, right = Vector3.Cross(-light, forward);
        (_corners[0], _corners[1], _corners[2], _corners[3]) =
            (center + forward - right, center + forward + right, center - forward + right, center - forward - right);
        bool isSpread = useLightSource && isPerspectiveProjection;
        foreach (ref Vector3 corner in _corners.AsSpan())
        {
            // A corner may lie below a slope: the plane is met backwards then.
            Ray ray = isSpread ? new Ray(lightSource!.position, corner - lightSource.position) : new Ray(corner, light);
            if (!Raycast(ray, hit.normal, plane, out float distance) &&
                (isSpread || distance == 0 && MathF.Abs(Vector3.Dot(light, hit.normal)) <= 0.0001f)) return false;
            corner = ray.origin + ray.direction * distance;
        }
        return true;
    }

    protected override void OnAwake()
    {
        if (shadowMaterial == null && s_shadowMaterial == null)
            s_shadowMaterial = AssetLoader.LoadGlobalAsset(DefaultMaterial, typeof(Material)).asset as Material;
        if (shadowMaterial == null) shadowMaterial = s_shadowMaterial;
        if (shadowMaterial == null) ULogFile.Shared.instance.LogWarning("Shadow Material is not set for {0}", name);
    }

    void OnEnable()
    {
        if (shadowMaterial != null) FS_ShadowManager.Manager()?.Add(this);
    }

    void OnDisable()
    {
        if (FS_ShadowManager.valid) FS_ShadowManager.Manager()!.Remove(this);
    }

    /// <summary>What is not blended is there as a whole.</summary>
    float FindOpacity()
    {
        if (_body == null || !IsShown(_body)) _body = FindBody();
        if (_body == null) return 1;
        if (!IsShown(_body)) return 0;
        return _body.sharedMaterial is { } material && material.GetFloat(s_blend) != 0 ? Math.Clamp(material.GetColor(s_color).a, 0, 1) : 1;
    }

    /// <summary>One that is shown, if there is any.</summary>
    Renderer? FindBody()
    {
        using GlobalBuffer<Renderer> renderers = GlobalBuffer<Renderer>.Get();
        if (TryGetComponent(out ModelInfoCache? model) && model.m_mainRenderers is { } own)
        {
            foreach (RendererInfo info in own)
            {
                if (info?.renderer is { } listed && listed != null) renderers.Add(listed);
            }
        }
        else GetComponentsInChildren(true, renderers);
        Renderer? body = null;
        foreach (Renderer renderer in renderers)
        {
            if (renderer is ParticleSystemRenderer or TrailRenderer) continue;
            if (IsShown(renderer)) return renderer;
            body ??= renderer;
        }
        return body;
    }

    static bool IsShown(Renderer renderer) => renderer.enabled && renderer.gameObject.activeInHierarchy;

    Vector3 GetLightDirection(Vector3 center)
    {
        if (useLightSource && lightSource != null) return (center - lightSource.position).normalized;
        useLightSource = false;
        return lightDirection == Vector3.zero ? Vector3.down : lightDirection.normalized;
    }

    /// <summary>The way that the object looks, across the light.</summary>
    static Vector3 Flatten(Vector3 forward, Vector3 up, Vector3 light)
    {
        float along = Vector3.Dot(forward, light);
        if (MathF.Abs(along) >= 0.9f) (forward, along) = (up, Vector3.Dot(up, light));
        return (forward - light * along).normalized;
    }
}
