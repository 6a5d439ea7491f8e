/*
 * Stores two streams of values, each with a mode, a component count, four curves and a colour, and
 * hands them back by index; nothing links these, so setting a mode or count changes no curve.
 */
namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleCustomData
{
    public bool enabled;


    [Stored] int[] _modes = new int[2];
    [Stored] int[] _counts = new int[2];
    [Stored] ParticleCurve[] _curves = new ParticleCurve[8];
    [Stored] ParticleColor[] _colors = [Color.white, Color.white];

    /// <summary>0 off, 1 numbers, 2 colour; there are two streams.</summary>
    public int GetMode(int stream) => _modes[stream];
    public void SetMode(int stream, int mode) => _modes[stream] = mode;
    public int GetVectorComponentCount(int stream) => _counts[stream];
    public void SetVectorComponentCount(int stream, int count) => _counts[stream] = count;
    /// <summary>
    /// Four slots per stream in one array: stream 1, component 2 is slot 1 * 4 + 2 = 6. Component
    /// must stay within 0 to 3, since 4 on stream 0 would reach slot 4, the first of stream 1.
    /// </summary>
    public ParticleCurve GetVector(int stream, int component) => _curves[stream * 4 + component];
    public void SetVector(int stream, int component, ParticleCurve curve) => _curves[stream * 4 + component] = curve;
    public ParticleColor GetColor(int stream) => _colors[stream];
    public void SetColor(int stream, ParticleColor color) => _colors[stream] = color;
}
