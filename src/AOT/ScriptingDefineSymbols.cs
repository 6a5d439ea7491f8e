using System;
using System.Collections.Generic;

/// <summary>The features that this build was made with, so that code compiled once can still ask.</summary>
public static class ScriptingDefineSymbols
{
    public const string BuildTargetName = "Android";

    /// <summary>The runtime for downloaded game code; without it no code module is loaded.</summary>
    public const string CodeRuntime = "ENABLE_CODE_RUNTIME";

    public static readonly string[] Values =
    [
        "_PRODUCT_NAME_TS",
        "MORVEK_BUILT_PROJECT",
        "USE_NATIVE_LUA",
        "ENABLE_CORE_SOUND",
        "DISABLE_MINI_PROFILE",
        "ENABLE_SDKPACKAGE_QUICK_SDK",
        CodeRuntime,
    ];

    static HashSet<string>? s_values;

    public static bool IsDefined(string? symbol)
    {
        s_values ??= new HashSet<string>(Values, StringComparer.Ordinal);
        return !string.IsNullOrEmpty(symbol) && s_values.Contains(symbol);
    }

    public static bool IsSymbolDefined(string? symbol) => IsDefined(symbol);

    /// <summary>Takes the full name, as in "ENABLE_SDKPACKAGE_QUICK_SDK".</summary>
    public static bool HasSDK(string? sdkSymbol) => IsDefined(sdkSymbol);
}
