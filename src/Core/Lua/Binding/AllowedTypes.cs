using System;
using System.Collections.Generic;
using System.Reflection;
using DarAdiva;
using Engine;
using Morvek.Base;

namespace NativeLua;

/// <summary>
/// What scripts may bind. They name types as they like, and the process has many that lead out of the game: files, processes, reflection. So only
/// those count that are listed here, and what game code adds before its scripts run.
/// </summary>
static class AllowedTypes
{
    static readonly HashSet<Assembly> s_allowedModules = [];

    static readonly HashSet<Type> s_allowedTypes =
    [
        typeof(object), typeof(string), typeof(Math), typeof(MathF), typeof(DateTime), typeof(TimeSpan),
        typeof(List<>), typeof(Dictionary<,>), typeof(HashSet<>), typeof(KeyValuePair<,>),

        typeof(EngineObject), typeof(GameObject), typeof(Component), typeof(Behaviour), typeof(Transform), typeof(RectTransform),
        typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Vector2Int), typeof(Vector3Int), typeof(Quaternion), typeof(Matrix4x4),
        typeof(Color), typeof(Color32), typeof(Rect), typeof(RectInt), typeof(Bounds), typeof(BoundsInt), typeof(LayerMask), typeof(Ray),
        typeof(RaycastHit), typeof(AnimationCurve), typeof(Keyframe), typeof(Time), typeof(Input), typeof(Screen), typeof(Engine.Random),
        typeof(Physics), typeof(Scene), typeof(SceneManager), typeof(Camera), typeof(Light), typeof(Renderer), typeof(MeshRenderer),
        typeof(SkinnedMeshRenderer), typeof(SpriteRenderer), typeof(TrailRenderer), typeof(MeshFilter), typeof(Mesh), typeof(Material),
        typeof(Texture), typeof(Texture2D), typeof(Sprite), typeof(ParticleSystem), typeof(Collider), typeof(BoxCollider),
        typeof(SphereCollider), typeof(CapsuleCollider), typeof(MeshCollider), typeof(Animation), typeof(AnimationState), typeof(AnimationClip),
        typeof(Animator), typeof(AnimEventDispatcher), typeof(AudioSource), typeof(AudioClip), typeof(AudioListener), typeof(Canvas),
        typeof(Graphic), typeof(Image), typeof(RawImage), typeof(Text), typeof(Button), typeof(Toggle), typeof(Font), typeof(TimeSettings),
    ];

    /// <summary>Lets scripts bind the type. A generic one still needs arguments that are allowed themselves.</summary>
    internal static void Add(Type type) => s_allowedTypes.Add(type);

    /// <summary>Lets scripts bind every type of a game module, but for those that data must not name either.</summary>
    internal static void Add(Assembly module) => s_allowedModules.Add(module);

    internal static bool Contains(Type type)
    {
        if (type.IsArray) return Contains(type.GetElementType()!);
        if (type.IsPrimitive || type.IsEnum || s_allowedTypes.Contains(type)) return true;
        if (type.IsConstructedGenericType && !Array.TrueForAll(type.GetGenericArguments(), Contains)) return false;
        if (type.IsConstructedGenericType && s_allowedTypes.Contains(type.GetGenericTypeDefinition())) return true;
        return s_allowedModules.Contains(type.Assembly) && !InstalledOnlyAttribute.Marks(type);
    }
}
