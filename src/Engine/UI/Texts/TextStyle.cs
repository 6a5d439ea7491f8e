namespace Engine;

/// <summary>How a character is written, as the marks around it say.</summary>
readonly record struct TextStyle(Color Color, int Size, bool IsBold, bool IsItalic);
