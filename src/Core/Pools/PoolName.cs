/*
 * Member names serve as pool keys, their numbers as poolType.
 */
namespace Morvek.Core;

public enum PoolName { Default = 0, VFX = 1, UI = 2, Atlas = 3, Font = 4, Audio = 5 }
