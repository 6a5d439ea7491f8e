using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>Access to the storage of the platform's list.</summary>
public static class TListExtra<T>
{
    /// <summary>The live storage, as long as the list's capacity; the list's next growth replaces it.</summary>
    public static T[] RflxGetItems(List<T> list) => Items(list);

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_items")]
    static extern ref T[] Items(List<T> list);
}
