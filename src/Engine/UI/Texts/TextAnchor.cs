namespace Engine;

public enum TextAnchor
{
    UpperLeft = 0, UpperCenter = 1, UpperRight = 2, MiddleLeft = 3, MiddleCenter = 4, MiddleRight = 5, LowerLeft = 6, LowerCenter = 7, LowerRight = 8,
}

/// <summary>What happens to lines that are too long.</summary>
public enum TextOverflowX { Wrap = 0, Overflow = 1 }

/// <summary>What happens to lines below the rectangle.</summary>
public enum TextOverflowY { Truncate = 0, Overflow = 1 }
