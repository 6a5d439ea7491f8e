namespace Morvek.Base;

/// <summary>What code that does not know the element type sees of an array view.</summary>
public interface IArrayView
{
    /// <summary>1 for a view of elements, 2 for a view of rows.</summary>
    int Dimension { get; }

    int Length { get; }

    /// <summary>An element, boxed when it is a value.</summary>
    object? Get(int index);
}
