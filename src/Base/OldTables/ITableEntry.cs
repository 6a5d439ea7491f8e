using Engine;

namespace Morvek.Base;

/// <summary>An entry of one of the two old tables, as what they share sees it.</summary>
interface ITableEntry
{
    bool IsNil { get; }

    /// <summary>The dump of the table that the entry holds; null when it holds none.</summary>
    string? NestedText(int level);

    void Set(bool value);
    void Set(int value);
    void Set(long value);
    void Set(double value);
    void Set(string? value);
    void Set(in Vector2 value);
    void SetUserData(object? value);
}
