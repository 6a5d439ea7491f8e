namespace Engine;

/// <summary>The switch and the sample marks of a profiler. None is built in: marks cost nothing and go nowhere.</summary>
public static class Profiler
{
    public static bool supported => false;
    public static bool enabled { get; set; }

    public static void BeginSample(string name) { }
    public static void EndSample() { }
}
