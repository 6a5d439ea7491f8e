/*
 * Times one frame of the text renderer against a hand-written loop over as many corners. SetUp
 * catches the callback that is registered for late updates and fills the renderer with texts of
 * two digits; Float then calls that callback directly, with no frame loop around it. PlainLoop
 * works on arrays of its own.
 */
using System;
using System.Runtime.InteropServices;
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Bench;

/// <summary>One frame of 3,000 numbers that rise and fade; against a plain loop that writes the same corners into an array.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public unsafe class FloatingTexts
{
    /// <summary>
    /// Two digits with four corners each make 8, so the plain loop writes 24,000 corners a call.
    /// </summary>
    const int Count = 3000, Corners = 8;
    /// <summary>
    /// Against a life this long a step of 1/60 hardly counts: the share in _left stays at about 1,
    /// and each call does the same work.
    /// </summary>
    const float LifeTime = 1e6f, Step = 1 / 60f;

    readonly Corner[] _laidOut = new Corner[Count * Corners], _written = new Corner[Count * Corners];
    readonly float[] _left = new float[Count];
    GameObject _owner = null!;
    Action? _step;

    record struct Corner(Vector3 Position, Color32 Color, Vector2 UV);

    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        MainThread.Bind();
        // The first delegate keeps the callback it is handed. Until one is registered _step is
        // null, and Float would throw.
        EngineUtils.SetGlobalLateUpdateRegister([(step, _) => (_step = step) != null, (_, _) => true]);
        Array.Fill(_left, 1);
        _owner = new GameObject("texts");
        var texts = _owner.AddComponent<GOU_BatchedFlutteringTextRenderer>();
        Glyph[] digits = Array.ConvertAll("12".ToCharArray(), static digit =>
            new Glyph { code = digit, vertex = new Rect(0, 0, 10, 20), uv = new Rect(0, 0, 1, 1), advance = 12 });
        const string Shader = "@shader Bench/Ink\n@pass\n@vertex\nvoid main() { }\n@fragment\nvoid main() { }";
        var ink = new Material(new Shader(ShaderParser.Parse(Shader, "ink.shader", static _ => null)));
        texts.fonts.Add(new Font(20, 20, 24, ink, digits) { name = "Digits" });
        texts.Warmup();
        for (int i = 0; i < Count; i++)
        {
            // Unmanaged memory does not move, so the pointer handed over needs no pinning.
            var text = (FixedText32*)NativeMemory.AllocZeroed((nuint)sizeof(FixedText32));
            *text = new FixedText32("12");
            texts.AddText(text, new Vector3(i, 0, 0), LifeTime, 0, default, 1, null);
        }
        Float();
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_owner);

    [Benchmark(Baseline = true, Description = "plain loop")]
    public void PlainLoop()
    {
        for (int i = 0; i < Count; i++)
        {
            // The share of life left drives it all. At 0.875 the size is sin(π/2) * 2^-1 + 1 =
            // 1.5, the height about 0.53 and the alpha 223.
            float left = _left[i] = (_left[i] * LifeTime - Step) / LifeTime, square = left * left;
            float size = MathF.Sin(4 * MathF.PI * (1 - left)) * MathF.Pow(2, -8 * (1 - left)) + 1;
            byte alpha = (byte)MathF.Round(left * 255);
            var place = new Vector3(i, 0.8f * (1 - square * square * square * square), 0);
            for (int corner = i * Corners; corner < (i + 1) * Corners; corner++)
            {
                ref readonly Corner from = ref _laidOut[corner];
                _written[corner] = new Corner(place + from.Position * size, from.Color with { a = alpha }, from.UV);
            }
        }
    }

    [Benchmark(Description = "floating texts")]
    public void Float() => _step!();
}
