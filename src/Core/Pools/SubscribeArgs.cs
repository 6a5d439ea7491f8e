using System;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Asks a template's pool to keep instances ready for somebody who will need them soon.</summary>
public struct SubscribeArgs
{
    public const int DefaultSubscribeThreshold = 4, DefaultExpireFrame = 150;
    public const float DefaultExpireTime = 5;

    /// <summary>Stands for nobody in particular.</summary>
    public static readonly ID64 GenericId = new(long.MaxValue);

    /// <summary>Decides in place of the rule below; null leaves it to that.</summary>
    public static Func<SubscribeArgs, PrefabPool, int?, bool?>? CheckSubscribePermissionHook;

    public ID64 id;
    public int count;
    /// <summary>Seconds, and frames, that an instance is kept at least.</summary>
    public float expireTime;
    public int expireFrame;

    public static SubscribeArgs FromSubscribeId(ID64 id) => new() { id = id == ID64.Zero ? GenericId : id };

    /// <summary>A pool that has plenty for what is used at most takes no more.</summary>
    public readonly bool CheckSubscribePermission(PrefabPool pool, int? countOverwrite = null)
    {
        if (CheckSubscribePermissionHook != null && Utils.PRCall(CheckSubscribePermissionHook, this, pool, countOverwrite, null) is { } answer) return answer;
        int wanted = countOverwrite is > 0 and int given ? given : count;
        int ready = pool.subscriptionCount + pool.freeCount;
        return wanted <= 1 || ready < DefaultSubscribeThreshold || ready + DefaultSubscribeThreshold < (pool.spawnedCountPeak.x + 3 * wanted / 2) / 2;
    }
}
