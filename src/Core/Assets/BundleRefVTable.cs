namespace Morvek.Core;

/// <summary>Functions that take and give back references in place of the bundle manager's.</summary>
public sealed record BundleRefVTable(ABMApi.FP_RefBundle addRef, ABMApi.FP_UnrefBundle decRef);
