using System;

namespace Morvek.Base;

/// <summary>Marks callback types that native libraries call.</summary>
[AttributeUsage(AttributeTargets.Delegate)]
public sealed class HostNativeFunctionWrapperAttribute : Attribute;
