using System;

namespace Morvek.Base;

// Marks for an authoring tool; the game itself reads none of them.

/// <summary>What is changed on such components while the game runs in the tool is kept.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class PlayModeSaveAttribute : Attribute;

/// <summary>A field that <see cref="PlayModeSaveAttribute"/> leaves out.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NoPlayModeSaveAttribute : Attribute;

/// <summary>An enumeration that is edited as a set of flags.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class EnumFlagsAttribute : Attribute;
