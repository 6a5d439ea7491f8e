/*
 * Sends two impulses from the tree's position for each hit: one to a listener on the tree itself,
 * and a weaker one to the listener of the main camera, so that the view trembles and not the
 * place.
 */
using Engine;
using Morvek.Base;
using ZUVovadar;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;
using static ZUVovadar.GOU_MotionImpulseListener;

namespace PlumeGame;

/// <summary>A hit against a tree: its crown sways, and the ground trembles, the less the farther away the viewer is.</summary>
sealed class Tremor
{
    const string CrownSignal = "Crown";
    const float GroundForce = 0.35f;

    readonly ImpulseDefine _crown = ImpulseDefine.Default(ImpulseDefine.SignalPreset._Custom, CrownSignal, CrownSignal) with
    {
        tag = 0, timeEnvelope = new EnvelopeDefinition { m_AttackTime = 0.08f, m_SustainTime = 0.15f, m_DecayTime = 1.1f },
    };

    /// <summary>
    /// Sustain and decay make 0.4 here, against 1.25 for the crown, which sways on long after the
    /// ground is still.
    /// </summary>
    readonly ImpulseDefine _ground = ImpulseDefine.Default(ImpulseDefine.SignalPreset._Y) with
    {
        tag = 0, impactRadius = 2, dissipationDistance = 14, timeEnvelope = new EnvelopeDefinition { m_SustainTime = 0.05f, m_DecayTime = 0.35f },
    };

    internal void Shake(Transform tree)
    {
        EngineUtils.RequireComponent<GOU_MotionImpulseListener>(tree.gameObject)!.Impulse(_crown, tree.position, 1, null, 0, false, false, 0);
        GOU_CameraImpulseListener viewer = EngineUtils.RequireComponent<GOU_CameraImpulseListener>(Camera.main!.gameObject)!;
        viewer.listener.Impulse(_ground, tree.position, GroundForce, null, 0, false, false, 0);
    }
}
