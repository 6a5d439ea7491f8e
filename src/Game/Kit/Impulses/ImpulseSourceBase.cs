/*
 * Holds the settings shared by impulse sources and owns the handle of their signal asset. Prewarm
 * loads the asset on demand and keeps it; Unload gives it back on destruction, on quitting and, if
 * set, on disabling.
 */
using Engine;
using Morvek.Core;
using Morvek.Modules.MotionImpulse;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;

namespace ZUVovadar;

/// <summary>The settings of a component that gives impulses; it loads the signal that they name.</summary>
public abstract class ImpulseSourceBase : Behaviour
{
    public AssetReferencePath m_rawSignalAsset;
    public bool m_autoLoad = true, m_unloadWhenDisabled;
    public float m_amplitudeGain = 1, m_frequencyGain = 1;
    public bool m_randomize = true;
    public float m_impactRadius = 100;
    public ImpulseEvent.DirectionMode m_directionMode;
    public bool m_directionDecay;
    public ImpulseEvent.DissipationMode m_dissipationMode = ImpulseEvent.DissipationMode.ExponentialDecay;
    public float m_dissipationDistance = 50, m_propagationSpeed = 343;
    GlobalAssetHandle _signalSourceHandle;
    SignalSourceAsset? _signalSourceAsset;

    public SignalSourceAsset? signalSourceAsset => Prewarm();

    /// <summary>Loads the signal when it is not there.</summary>
    public SignalSourceAsset? Prewarm()
    {
        // An asset that is loaded is returned whatever the path says now, so a new path takes
        // effect only after Unload.
        if (_signalSourceAsset != null || string.IsNullOrEmpty(m_rawSignalAsset.fullPath)) return _signalSourceAsset;
        // The old handle may still hold something, such as an asset of another type that the cast
        // below turned into null. It has to be released before it is overwritten.
        Unload();
        using var scope = AssetReference.DisableStrongRef.Scope();
        _signalSourceHandle = AssetLoader.LoadGlobalAsset(m_rawSignalAsset.fullPath, typeof(SignalSourceAsset));
        return _signalSourceAsset = _signalSourceHandle.asset as SignalSourceAsset;
    }

    public void Unload()
    {
        // The pattern tests the reference itself and ignores any overloaded equality operator.
        if (_signalSourceHandle.asset is not null) AssetLoader.ReleaseGlobalAsset(ref _signalSourceHandle);
        (_signalSourceHandle, _signalSourceAsset) = (default, null);
    }

    void OnEnable()
    {
        if (m_autoLoad) Prewarm();
    }

    void OnDisable()
    {
        // A later Prewarm, through ToDefine for instance, loads the signal again even while the
        // component is disabled.
        if (m_unloadWhenDisabled) Unload();
    }

    void OnApplicationQuit() => Unload();
    void OnDestroy() => Unload();
}
