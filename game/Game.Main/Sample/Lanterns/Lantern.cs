using System;
using Engine;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>Hangs from the hero's hat from the fifth acorn on, and lights the way. Glints fall from it while the hero walks.</summary>
sealed class Lantern : Behaviour
{
    const string Template = "Models/Lantern/Lantern";
    const float Size = 0.7f, StringTop = 0.75f, Swing = 9, SwingsPerSecond = 0.8f;
    /// <summary>For a lantern that was just earned. One that the hero brings along grows while he fades in.</summary>
    const float SecondsToGrow = 0.4f;
    const float GlowRange = 3.6f, GlowStrength = 0.4f;

    /// <summary>Where the string ends in the brim of the hat, seen from the hand below it.</summary>
    static readonly Vector3 s_brim = new(0.07f, 0.35f, 0.1f);
    static readonly Color s_glow = new(1, 0.66f, 0.36f, 1);

    Hero _hero = null!;
    Transform? _model;
    UserLightSettings? _glow;
    VFXPlayer _player = null!;
    /// <summary>How much of it has grown, from 0 to 1.</summary>
    float _grown;
    float _secondsToGrow;
    int _glints;

    internal void Begin(Hero hero)
    {
        (_hero, _player) = (hero, gameObject.AddComponent<VFXPlayer>());
        Basket.Changed += Light;
        if (Basket.Count >= Basket.ForLantern) Hang(HeroLooks.SecondsToFadeIn);
    }

    internal void End()
    {
        Basket.Changed -= Light;
        _player.StopAll();
        // The next one may hang in a tree.
        DrawInOrder(0);
        Models.GiveBack(_model);
        _model = null;
    }

    void Light()
    {
        if (_model != null || Basket.Count < Basket.ForLantern) return;
        Hang(SecondsToGrow);
        Sounds.Play("Lantern");
        Effects.Play("Sparks", _hero.Hand.position);
    }

    void Hang(float secondsToGrow)
    {
        _model = Models.Take(Template)?.transform;
        if (_model == null) return;
        _model.SetParent(_hero.Hand, false);
        (_grown, _secondsToGrow) = (0, secondsToGrow);
        // Drawn before the hero, it would count as a thing that hides him: his outline would glow through it.
        DrawInOrder(1);
        _glow = gameObject.AddComponent<UserLightSettings>();
        (_glow.m_SpotPointLight_Color, _glow.m_SpotPointLight_Range, _glow.m_SpotPointLight_Ramp) = (s_glow, GlowRange, new Vector2(0, 1));
        (_glow.spotPoint, _glow.spotPointLightEnabled) = (_model, true);
        Grow();
    }

    void Grow()
    {
        _grown = Math.Min(1, _grown + Time.deltaTime / _secondsToGrow);
        _model!.localScale = Vector3.one * (Size * _grown);
        _glow!.m_SpotPointLight_Intensity = GlowStrength * _grown;
        Sway();
    }

    /// <summary>Around the upper end of its string.</summary>
    void Sway()
    {
        _model!.localEulerAngles = new Vector3(0, 0, MathF.Sin(Time.time * SwingsPerSecond * MathF.Tau) * Swing);
        _model.localPosition = s_brim - _model.localRotation * new Vector3(0, StringTop * _model.localScale.y, 0);
    }

    void DrawInOrder(int order)
    {
        if (_model == null) return;
        foreach (Renderer renderer in _model.GetComponentsInChildren<Renderer>(true)) renderer.sortingOrder = order;
    }

    void Update()
    {
        if (_model == null) return;
        if (_grown < 1) Grow();
        else Sway();
        if (_hero.IsWalking == (_glints != VFXBase.InvalidId)) return;
        if (!_hero.IsWalking) _player.Stop(_glints);
        _glints = _hero.IsWalking ? _player.Play(new VFXPlayParams("Twinkle") { trans = _model }) : VFXBase.InvalidId;
    }
}
