namespace Engine;

/// <summary>The social platform in use; the local one until another takes its place.</summary>
public static class Social
{
    public static SocialPlatform Local { get; } = new();
    public static SocialPlatform Active { get; set; } = Local;
    public static LocalUser localUser => Active.localUser;
}
