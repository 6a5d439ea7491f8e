using System;
using DarAdiva;
using DBConfig;
using Engine;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

namespace PlumeGame;

/// <summary>Walks where the arrow keys or W, A, S, D lead, in hops, and breathes while it stands.</summary>
sealed class Hero : Behaviour
{
    internal const string Template = "Models/Hero/Hero";
    const string HopClip = "Hop";
    const float HopsPerSecond = 2.6f, Squash = 0.12f, BreathsPerSecond = 0.45f, Breath = 0.03f, ShadowGirth = 1.05f;

    Heroes _kind = null!;
    Transform _model = null!, _shade = null!;
    Collider? _lastBump;
    GOU_SimpleInput _pad = null!;
    /// <summary>The animation of a hop. Its clip marks the landing, which is heard and raises dust.</summary>
    AnimationState _hop = null!;
    AnimEventDispatcher _moments = null!;
    float _sunDirection;

    /// <summary>Each time the hero runs into something that stands there.</summary>
    internal event Action<Collider>? Bumped;

    internal bool IsWalking { get; private set; }

    /// <summary>Where the hero holds things.</summary>
    internal Transform Hand => GetComponent<ModelInfoCache>()!.GetSlot(SlotTool.Slot.RightHand)!;

    internal static Hero Appear(Transform at, Heroes kind)
    {
        GameObject model = Models.Take(Template)!;
        model.name = nameof(Hero);   // by which scripts find it
        Hero hero = EngineUtils.RequireComponent<Hero>(model)!;
        (hero._kind, hero._model, hero._shade) = (kind, model.transform.Find("Model")!, model.transform.Find("Shade")!);
        hero._sunDirection = RenderSettings.sun is { } sun ? sun.transform.eulerAngles.y : 0;
        hero._hop = model.GetComponent<Animation>()![HopClip]!;
        (hero._hop.enabled, hero._hop.time, hero._hop.speed) = (false, 0, HopsPerSecond);
        hero._moments = EngineUtils.RequireComponent<AnimEventDispatcher>(model)!;
        hero._moments.target = new AnimationMoments(model.transform);
        hero._pad = EngineUtils.RequireComponent<GOU_SimpleInput>(model)!;
        Shadows.Cast(model, ShadowGirth);
        hero._shade.gameObject.SetActive(false);
        hero.transform.SetPositionAndRotation(Ground.Put(at.position), at.rotation);
        HeroLooks.Begin(model);
        return hero;
    }

    void Update()
    {
        var way = new Vector3(_pad.direction.x, 0, _pad.direction.y);
        IsWalking = way.sqrMagnitude > 0 && DialogKeys.Top == null;
        if (IsWalking) Walk(way.normalized);
        Move();
    }

    void Walk(Vector3 way)
    {
        transform.rotation = Quaternion.RotateTowards(transform.rotation, Quaternion.LookRotation(way, Vector3.up), _kind.TurnSpeed * Time.deltaTime);
        transform.position = Ground.Walk(transform.position, way * (_kind.Speed * Time.deltaTime), out Collider? bump);
        if (bump != null && bump != _lastBump) Bumped?.Invoke(bump);
        _lastBump = bump;
    }

    void LateUpdate() => _moments.HandleEventQueue();

    /// <summary>A hop is finished also when the key is let go in the middle of it.</summary>
    void Move()
    {
        if (IsWalking) _hop.enabled = true;
        float height = _hop.enabled ? MathF.Sin(_hop.normalizedTime * MathF.PI) : 0;
        float breath = MathF.Sin(Time.time * BreathsPerSecond * MathF.Tau) * Breath;
        float stretch = 1 + (_hop.enabled ? (height - 0.5f) * Squash : 0) + breath;
        _model.localPosition = new Vector3(0, height * _kind.HopHeight, 0);
        _model.localScale = new Vector3(2 - stretch, stretch, 2 - stretch);
        // It lies away from the sun, whichever way the hero turns.
        _shade.eulerAngles = new Vector3(0, _sunDirection, 0);
    }
}
