using System;

namespace Engine;

/// <summary>What ended an earlier run.</summary>
public sealed record CrashReport(DateTime time, string text);
