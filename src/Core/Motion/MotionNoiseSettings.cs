/*
 * Gives a position and a rotation for a moment by adding up layers of noise or cosines. Each layer
 * has its own frequency and amplitude for each axis, and GetSignal sums both sets of layers with
 * the same code. No state is kept here between calls, so times may be asked for in any order.
 */
using System;
using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>A shake without end, put together from layers of noise.</summary>
public sealed class MotionNoiseSettings : SignalSourceAsset
{
    public TransformNoiseParams[] PositionNoise = [];
    /// <summary>Degrees about the axes.</summary>
    public TransformNoiseParams[] OrientationNoise = [];

    public override float SignalDuration => 0;

    public override void GetSignal(float timeSinceSignalStart, out Vector3 pos, out Quaternion rot)
    {
        pos = Sum(PositionNoise, timeSinceSignalStart);
        rot = Quaternion.Euler(Sum(OrientationNoise, timeSinceSignalStart));
    }

    static Vector3 Sum(TransformNoiseParams[] layers, float time)
    {
        Vector3 sum = Vector3.zero;
        foreach (ref readonly TransformNoiseParams layer in layers.AsSpan())
            sum += new Vector3(layer.X.GetValueAt(time), layer.Y.GetValueAt(time), layer.Z.GetValueAt(time));
        return sum;
    }

    public struct NoiseParams
    {
        public float Frequency;
        public float Amplitude;
        /// <summary>Swings evenly, as a cosine, in place of noise.</summary>
        public bool Constant;

        public readonly float GetValueAt(float time)
        {
            float t = Frequency * time;
            // Half the amplitude to either side: a cosine with amplitude 2 swings between -1 and
            // 1, and at frequency 0.5 one swing takes 2 seconds. Noise is shifted so that 0.5
            // means no movement.
            return Constant ? MathF.Cos(MathF.Tau * t) * Amplitude * 0.5f : (Noise.Gradient(t, 0) - 0.5f) * Amplitude;
        }
    }

    public struct TransformNoiseParams
    {
        public NoiseParams X;
        public NoiseParams Y;
        public NoiseParams Z;
    }
}
