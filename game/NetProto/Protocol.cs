namespace NetProto;

/// <summary>What client and game server agree on.</summary>
public static class Protocol
{
    public const int Version = 1;
}
