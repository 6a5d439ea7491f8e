using System;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Asks a template's pool to reserve instances that will be needed soon.</summary>
public struct SubscribeArgs
{
    public const int DefaultSubscribeThreshold = 4, DefaultExpireFrame = 150;
    public const float DefaultExpireTime = 5;

    /// <summary>The id of subscriptions without a subscriber.</summary>
    public static readonly ID64 GenericId = new(long.MaxValue);

    /// <summary>Replaces the rule of the method below; null falls back to it.</summary>
    public static Func<SubscribeArgs, PrefabPool, int?, bool?>? CheckSubscribePermissionHook;

    public ID64 id;
    public int count;
    /// <summary>Seconds, and frames, that an instance is kept at least.</summary>
    public float expireTime;
    public int expireFrame;

    public static SubscribeArgs FromSubscribeId(ID64 id) => new() { id = id == ID64.Zero ? GenericId : id };

    /// <summary>Whether the pool may reserve more instances: not when it has enough spare ones for its highest use so far.</summary>
    public readonly bool CheckSubscribePermission(PrefabPool pool, int? countOverwrite = null)
    {
        if (CheckSubscribePermissionHook != null && Utils.PRCall(CheckSubscribePermissionHook, this, pool, countOverwrite, null) is { } answer) return answer;
        int wanted = countOverwrite is > 0 and int given ? given : count;
        int ready = pool.subscriptionCount + pool.freeCount;
        return wanted <= 1 || ready < DefaultSubscribeThreshold || ready + DefaultSubscribeThreshold < (pool.spawnedCountPeak.x + 3 * wanted / 2) / 2;
    }
}
