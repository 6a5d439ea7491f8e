namespace Morvek.Core;

/// <summary>The role of a character in type names, and its last position in the text that was scanned.</summary>
public struct CharStatInfo
{
    public int firstIndex;
    public int lastIndex;
    public int count;
    public bool isWriteSpaceChar;
    public bool isGenericTagChar;

    public void Clear() => (firstIndex, lastIndex, count) = (-1, -1, 0);
}
