namespace Game;

/// <summary>When the spare blocks of the byte pool go.</summary>
public static class MemoryPoolSettings
{
    public static void Setup() { }
}
