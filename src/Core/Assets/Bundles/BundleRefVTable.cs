namespace Morvek.Core;

/// <summary>Functions that take and give back references in place of the bundle manager's.</summary>
public readonly record struct BundleRefVTable(ABMApi.FP_RefBundle addRef, ABMApi.FP_UnrefBundle decRef);
