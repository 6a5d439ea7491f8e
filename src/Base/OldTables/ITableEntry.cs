namespace Morvek.Base;

/// <summary>An entry of a table as its text dump sees it.</summary>
interface ITableEntry
{
    bool IsNil { get; }

    /// <summary>The dump of the table that the entry holds; null when it holds none.</summary>
    string? NestedText(int level);
}
