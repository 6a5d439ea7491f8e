using System;
using Engine;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>Hangs in the hero's hand from the fifth acorn on, and lights the way. Glints fall from it while the hero walks.</summary>
sealed class Lantern : Behaviour
{
    const string Template = "Models/Lantern/Lantern";
    const float Size = 0.85f, Swing = 9, SwingsPerSecond = 0.8f;
    const float SlowestWalk = 0.5f;

    const float GlowRange = 3.6f, GlowStrength = 0.4f;

    static readonly Vector3 s_grip = new(0.2f, -0.02f, 0.16f);
    static readonly Color s_glow = new(1, 0.66f, 0.36f, 1);

    [NotStored] Transform _hand = null!;
    [NotStored] Transform? _model;
    [NotStored] UserLightSettings? _glow;
    [NotStored] VFXPlayer _player = null!;
    Vector3 _last;
    int _glints;

    internal void Begin(Hero hero)
    {
        (_hand, _player) = (hero.Hand, gameObject.AddComponent<VFXPlayer>());
        Basket.Changed += Light;
        if (Basket.Count >= Basket.ForLantern) Hang();
    }

    internal void End()
    {
        Basket.Changed -= Light;
        _player.player.StopAll();
        // The next one may hang in a tree.
        DrawInOrder(0);
        Models.GiveBack(_model);
        _model = null;
    }

    void Light()
    {
        if (_model != null || Basket.Count < Basket.ForLantern) return;
        Hang();
        Sounds.Play("Lantern");
        Effects.Play("Sparks", _hand.position);
    }

    void Hang()
    {
        _model = Models.Take(Template)?.transform;
        if (_model == null) return;
        _model.SetParent(_hand, false);
        (_model.localPosition, _model.localScale) = (s_grip, Vector3.one * Size);
        // After the hero, whose outline glows through all that was drawn in front of him before.
        DrawInOrder(1);
        _glow = gameObject.AddComponent<UserLightSettings>();
        (_glow.m_SpotPointLight_Color, _glow.m_SpotPointLight_Intensity) = (s_glow, GlowStrength);
        (_glow.m_SpotPointLight_Range, _glow.m_SpotPointLight_Ramp) = (GlowRange, new Vector2(0, 1));
        (_glow.spotPoint, _glow.spotPointLightEnabled) = (_model, true);
    }

    void DrawInOrder(int order)
    {
        if (_model == null) return;
        foreach (Renderer renderer in _model.GetComponentsInChildren<Renderer>(true)) renderer.sortingOrder = order;
    }

    void Update()
    {
        if (_model == null) return;
        _model.localEulerAngles = new Vector3(0, 0, MathF.Sin(Time.time * SwingsPerSecond * MathF.Tau) * Swing);
        // The light follows the lantern only when it is told.
        _glow!.OnSpotPointLightChanged();
        Vector3 way = _model.position - _last;
        _last += way;
        way.y = 0;
        bool isWalking = way.magnitude > SlowestWalk * Time.deltaTime;
        if (isWalking == (_glints != VFXBase.InvalidId)) return;
        if (!isWalking) _player.Stop(_glints);
        _glints = isWalking ? _player.Play(new VFXPlayParams("Twinkle") { trans = _model }) : VFXBase.InvalidId;
    }
}
