/*
 * Supplies small types whose members cover the cases that bindings have to tell apart, such as
 * overloads, defaults, nullable and out parameters, inheritance and throwing members.
 */
using System;

namespace Demo;

public class Root
{
    public int Depth = 1;
    public virtual string Name() => "root";
}

/// <summary>
/// Puts a step between Calc and Root, so that Root is an indirect base.
/// </summary>
public class Middle : Root;

/// <summary>What scripts bind in these tests.</summary>
public class Calc : Middle
{
    public static int Count;
    public const int Limit = 100;
    public float Factor = 1;
    public Spot Place;
    public object? Any;
    public long Id;

    public Calc() { }
    public Calc(int start, string label) => (Start, Label) = (start, label);

    public static int Twice(int a, int b) => a * 2 + b;
    public static double Half { get; set; } = 0.5;

    public int Start { get; }
    public string Label { get; set; } = "";
    public string Broken => throw new InvalidOperationException("no value");

    public int Add(int a, int b) => a + b;
    public string Add(string a, string b) => a + b;
    public string Reach(float far = 100, bool isWide = true, Spot from = default, Mood mood = Mood.Wild, string? name = "all") =>
        FormattableString.Invariant($"{far} {isWide} {from.X} {mood} {name ?? "none"}");
    public string Feel(Mood? mood, int? times) => $"{mood} {times}";
    public Calc Self() => this;
    public bool IsSelf(Calc? other) => other == this;
    public void Fail() => throw new InvalidOperationException("no way");
    /// <summary>
    /// For 3, half is 1 and 1 * 2 is not 3, so the result is false.
    /// </summary>
    public bool TryHalve(int value, out int half) => (half = value / 2) * 2 == value;
    public override string Name() => "calc";
}

public struct Spot(int x)
{
    public int X = x;
    public void Move(int by) => X += by;
}

/// <summary>
/// Wild is 7, so the default value 0 is Calm.
/// </summary>
public enum Mood { Calm, Wild = 7 }

/// <summary>
/// Pine and Fir both nest a Cone, so two types share one short name.
/// </summary>
public class Pine
{
    public class Cone
    {
        public int Seeds = 30;
    }
}

public class Fir
{
    public class Cone;
}
