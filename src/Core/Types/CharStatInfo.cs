namespace Morvek.Core;

/// <summary>What a character means in type names, and where it stood in the text that was scanned last.</summary>
public struct CharStatInfo
{
    public int firstIndex;
    public int lastIndex;
    public int count;
    public bool isWriteSpaceChar;
    public bool isGenericTagChar;

    public void Clear() => (firstIndex, lastIndex, count) = (-1, -1, 0);
}
