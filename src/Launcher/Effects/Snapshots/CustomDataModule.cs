/*
 * Carries the two custom data streams of a particle system from one system to another. Read and
 * Write handle one stream each, and CopyFrom and ApplyTo call them for stream 0 (the custom1
 * fields) and stream 1 (the custom2 fields). The mode of a stream decides which of its fields
 * counts: the colour, the list of curves or neither.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Core.Gfx;

/// <summary>Two streams of numbers or colours for the particles' shader.</summary>
public sealed class CustomDataModule
{
    /// <summary>
    /// Any mode other than these two is treated as a vector.
    /// </summary>
    const int Disabled = 0, Color = 2;

    public int custom1_mode;
    public List<MinMaxCurve>? custom1_vector;
    public MinMaxGradient custom1_color;
    public int custom2_mode;
    public List<MinMaxCurve>? custom2_vector;
    public MinMaxGradient custom2_color;

    public bool CopyFrom(ParticleCustomData source)
    {
        if (!source.enabled) return false;
        Read(source, 0, out custom1_mode, ref custom1_vector, ref custom1_color);
        Read(source, 1, out custom2_mode, ref custom2_vector, ref custom2_color);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleCustomData target = system.customData;
        // One stream in use is enough: with modes 0 and 2 the module is enabled, stream 0 gets
        // just its mode and stream 1 its colour too. With both at 0 the module is switched off and
        // the result is false.
        target.enabled = custom1_mode != Disabled || custom2_mode != Disabled;
        if (!target.enabled) return false;
        Write(target, 0, custom1_mode, custom1_vector, custom1_color);
        Write(target, 1, custom2_mode, custom2_vector, custom2_color);
        return true;
    }

    /// <summary>
    /// The mode is set on every path, hence out; the others are ref because some paths leave them
    /// alone. Go by the mode before using either.
    /// </summary>
    static void Read(ParticleCustomData source, int stream, out int mode, ref List<MinMaxCurve>? vector, ref MinMaxGradient color)
    {
        mode = source.GetMode(stream);
        if (mode == Disabled) return;
        if (mode == Color)
        {
            (vector, color) = (null, source.GetColor(stream));
            return;
        }
        int count = source.GetVectorComponentCount(stream);
        // In a new record the list then stays null, which Write turns into a component count of 0.
        if (count == 0) return;
        vector = new List<MinMaxCurve>(count);
        for (int i = 0; i < count; i++) vector.Add(source.GetVector(stream, i));
    }

    static void Write(ParticleCustomData target, int stream, int mode, List<MinMaxCurve>? vector, in MinMaxGradient color)
    {
        target.SetMode(stream, mode);
        if (mode == Disabled) return;
        if (mode == Color)
        {
            target.SetColor(stream, color);
            return;
        }
        target.SetVectorComponentCount(stream, vector?.Count ?? 0);
        // With a null list the comparison is against null and so false, and the loop doesn't run.
        for (int i = 0; i < vector?.Count; i++) target.SetVector(stream, i, vector[i]);
    }
}
