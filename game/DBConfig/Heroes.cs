using System;

namespace DBConfig;

/// <summary>Who can be played, and how they move.</summary>
public static class Heroes
{
    public sealed record Hero(string Id, string Name, float Speed, float TurnSpeed, float HopHeight);

    static readonly Hero[] s_all = [new("sprout", "Sprout", 4.2f, 540, 0.32f)];

    public static Hero Get(string id) => Array.Find(s_all, hero => hero.Id == id) ?? throw new ArgumentException($"There is no hero '{id}'");
}
