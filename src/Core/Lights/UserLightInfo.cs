using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>A light that may be chosen.</summary>
public sealed class UserLightInfo
{
    /// <summary>The light's group, which says how it ages.</summary>
    public UserLightGroup? ower;
    public Light? light;
    /// <summary>The time from which on the light can be chosen again, in milliseconds; -1 for never.</summary>
    public int coldDownMS;
    public float weight;
    public int bornTimeMS = Utils.GetSystemTicksMS();
    /// <summary>Of another group that has the same light, as one above this one. It counts again when this one goes.</summary>
    internal UserLightInfo? covered;
    /// <summary>The last frame in which it could be chosen.</summary>
    internal int seenFrame;
    /// <summary>Whether the light was no candidate in the frame before.</summary>
    internal bool isNew;

    static UserLightInfo()
    {
        SimplePool<UserLightInfo>.CreateInstance = static () => new UserLightInfo();
        SimplePool<UserLightInfo>.CtorFunc = static info => info.ResetTimer();
        SimplePool<UserLightInfo>.DtorFunc = static info =>
        {
            (info.ower, info.light, info.covered) = (null, null, null);
            (info.coldDownMS, info.weight, info.bornTimeMS, info.seenFrame) = (0, 0, 0, 0);
        };
    }

    /// <summary>Seconds since it came into view.</summary>
    public float liveTime => (Utils.GetSystemTicksMS() - bornTimeMS) * 0.001f;

    public static UserLightInfo Allocate() => SimplePool<UserLightInfo>.sharedInstance.Allocate();
    public static void Free(ref UserLightInfo? info) => SimplePool<UserLightInfo>.sharedInstance.Free(ref info);

    public void ResetTimer() => bornTimeMS = Utils.GetSystemTicksMS();
}
