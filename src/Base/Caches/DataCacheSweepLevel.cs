using System;

namespace Morvek.Base;

/// <summary>How hard a sweep of a cache collects.</summary>
public enum DataCacheSweepLevel
{
    /// <summary>When a step is due: entries that outlived their generation, are not pinned and were not used since the last test.</summary>
    Default = 0,
    /// <summary>At once, and also entries that were just used.</summary>
    ForceSweep = 1,
    /// <summary>At once, everything that is not pinned.</summary>
    ForceCollect = 2,
    /// <summary>At once, everything.</summary>
    All = 3,
}

/// <summary>What the owner of a cache answers for an entry that could be collected. No answer counts as <see cref="Yes"/>.</summary>
[Flags]
public enum DataCacheCollectableFlag
{
    None = 0,
    No = 1,
    Yes = 2,
    /// <summary>Keep the entry and count this as a use.</summary>
    Touching = 4,
    /// <summary>End this sweep step after the entry.</summary>
    BreakCollect = 8,
}
