namespace Engine;

/// <summary>The store app that the game came with, as far as players sign in through it.</summary>
public sealed record ChannelProfile
{
    /// <summary>Where its accounts are.</summary>
    public string Service { get; init; } = "http://accounts.plume.test";
    /// <summary>Who is signed in when the game starts; "" for nobody.</summary>
    public string SignedIn { get; init; } = "";
    /// <summary>Names that it offers while the service knows none.</summary>
    public string[] Accounts { get; init; } = ["Ash", "Fern"];
    /// <summary>Its answers come this many frames after the question.</summary>
    public int DelayFrames { get; init; } = 3;
    public bool FailsToStart { get; init; }
    /// <summary>Whether it asks itself before the game ends.</summary>
    public bool HasExitDialog { get; init; }
}
