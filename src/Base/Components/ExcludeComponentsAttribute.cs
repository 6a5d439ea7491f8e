using System;

namespace Morvek.Base;

/// <summary>Names the component types that must not sit on the same object as this one.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class ExcludeComponentsAttribute(params Type[] excludeTypes) : Attribute
{
    public readonly Type[] Types = excludeTypes;
}
