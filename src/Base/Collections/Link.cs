namespace Morvek.Collections.Generic;

/// <summary>The place of a slot in a chain of a <see cref="Dictionary{TKey,TValue}"/>.</summary>
struct Link
{
    /// <summary>The key's hash with the top bit set; 0 while the slot is free.</summary>
    public int HashCode;

    /// <summary>The next slot of the bucket, or of the free slots; -1 at the end.</summary>
    public int Next;
}
