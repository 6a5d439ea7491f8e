namespace Morvek.Base;

/// <summary>Where an entry stands: by name in the table part, or by position in the array part.</summary>
public struct DatasetKey(string? name, int index)
{
    public string? name = name;
    public int index = index;
}
