/*
 * Drives the material effects of the hero's model. Begin sets the outline and starts the fade;
 * Update then turns the cold on or off by the ground under the hero. _warmAt holds the state: 0
 * when not cold, otherwise the time at which the cold ends.
 */
using Engine;
using Morvek.Base;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx.MatFX;

namespace PlumeGame;

/// <summary>How the hero shows: fading in on arrival, as an outline behind things, and blue for a while from cold water.</summary>
sealed class HeroLooks : Behaviour
{
    internal const float SecondsToFadeIn = MFX_FadeIn.FadeTime;
    const float SecondsOfCold = 3;

    MaterialFSMProxy _proxy = null!;
    float _warmAt;

    internal static void Begin(GameObject model)
    {
        HeroLooks looks = EngineUtils.RequireComponent<HeroLooks>(model)!;
        looks._proxy = EngineUtils.RequireComponent<MaterialFSMProxy>(model)!;
        looks._proxy.fsm.SetGroup(Group.Xray);
        looks._proxy.fsm.TryTransTo(StateId.FadeIn, null);
    }

    void Update()
    {
        if (Ground.IsWet(transform.position)) Freeze();
        else if (_warmAt > 0 && Time.time > _warmAt) Thaw();
    }

    void Freeze()
    {
        if (_warmAt == 0) _proxy.fsm.StartColorFX(ColorFX.Frozen);
        // Moved on in each wet frame, so the three seconds count from leaving the water: out at
        // 10, thawed just after 13.
        _warmAt = Time.time + SecondsOfCold;
    }

    void Thaw()
    {
        _warmAt = 0;
        _proxy.fsm.StopColorFX(ColorFX.Frozen);
    }

    void OnDisable()
    {
        // Update stops with the component, so nothing else would end the blue.
        if (_warmAt > 0) Thaw();
    }
}
