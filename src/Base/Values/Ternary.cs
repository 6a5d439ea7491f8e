namespace Morvek.Base;

/// <summary>Yes, no, or left open.</summary>
public enum Ternary { Default = -1, Unknown = -1, No = 0, Yes = 1 }
