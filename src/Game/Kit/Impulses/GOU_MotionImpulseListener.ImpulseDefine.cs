using System;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.MotionImpulse;
using static Morvek.Modules.MotionImpulse.MotionImpulseDefinition;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;

namespace ZUVovadar;

partial class GOU_MotionImpulseListener
{
    /// <summary>All that shapes an impulse but its place and force.</summary>
    public struct ImpulseDefine()
    {
        public const string DefaultSignalAssetName = "Y Shake", DefaultSignalAssetRoot = "Assets/Resources/ScriptableObjects/MotionImpulse/Presets/Noise",
            DefaultSignalAssetPath = DefaultSignalAssetRoot + "/" + DefaultSignalAssetName + ".asset";

        public static readonly (string alias, string assetPath)[] SignalPresets =
            Array.ConvertAll(["Y Shake", "X Shake", "3D Shake", "6D Shake"], static name => (name, $"{DefaultSignalAssetRoot}/{name}.asset"));

        public SignalSourceAsset? rawSignal;
        /// <summary>A new impulse takes the place of an older one near it with the same tag; below 0 it doesn't.</summary>
        public int tag = -1;
        /// <summary>Seconds after which an older impulse may be cut off although it would last longer than the new one; below 0 never.</summary>
        public float cutoutDuration;
        public int impulseChannel = 1;
        public float amplitudeGain = 1, frequencyGain = 1;
        public bool use2DDistance;
        public RepeatMode repeatMode;
        /// <summary>A signal without end starts anywhere in it.</summary>
        public bool randomize = true;
        public EnvelopeDefinition timeEnvelope = EnvelopeDefinition.Default();
        /// <summary>Up to here it keeps its full strength; from there it fades over the distance below.</summary>
        public float impactRadius = 100;
        public ImpulseEvent.DirectionMode directionMode;
        public bool directionDecay;
        public ImpulseEvent.DissipationMode dissipationMode = ImpulseEvent.DissipationMode.ExponentialDecay;
        public float dissipationDistance = 50;
        /// <summary>Units per second; at 0 it is everywhere at once, in its full strength.</summary>
        public float propagationSpeed = 343;

        public enum SignalPreset { Default = 0, _Y = 0, _X = 1, _3D = 2, _6D = 3, _Custom = 4 }

        /// <summary>Defaults with the signal of a preset, or with another signal asset from the presets' folder.</summary>
        public static ImpulseDefine Default(SignalPreset preset, string? signalAssetName = null, string? alias = null)
        {
            (string? name, string path) = (uint)preset < (uint)SignalPresets.Length
                ? SignalPresets[(int)preset]
                : (alias, $"{DefaultSignalAssetRoot}/{signalAssetName}.asset");
            using var scope = AssetReference.DisableStrongRef.Scope();
            var define = new ImpulseDefine { rawSignal = AssetLoader.LoadGlobalAsset(path, typeof(SignalSourceAsset), null, name).asset as SignalSourceAsset };
            if (define.rawSignal == null) ULogFile.Shared.instance.LogError("Load signal source asset failed: {0}", path);
            return define;
        }

        /// <summary>Sets all fields to their defaults, but keeps the tag and its time limit. The impulse is then heard on all channels.</summary>
        public void Reset() => this = new ImpulseDefine { tag = tag, cutoutDuration = cutoutDuration, impulseChannel = -1 };
    }
}
