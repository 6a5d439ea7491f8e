using System;
using Engine;
using Morvek.Base;
using Morvek.Localization;

namespace GOData;

// Facts about the build and what it runs on.

public sealed class GOD_BuildPlatformGroup : GOU_Data
{
    public override SValue GetValueData()
    {
        SValue value = default;
        value.Set(EngineUtils.buildPlatformGroup);
        return value;
    }
}

/// <summary>Whether the build has all these symbols.</summary>
public sealed class GOD_HasScriptingDefineSymbols : GOU_Data
{
    public string[]? symbols;

    public override SValue GetValueData() => SValue.Ctor(symbols is { Length: > 0 } && Array.TrueForAll(symbols, ScriptingDefineSymbols.IsDefined));
}

/// <summary>Whether the build has the SDKs of all these channels.</summary>
public sealed class GOD_HasSDK : GOU_Data
{
    public string[]? sdkNames;

    public override SValue GetValueData() => SValue.Ctor(sdkNames is { Length: > 0 } && Array.TrueForAll(sdkNames, ScriptingDefineSymbols.HasSDK));
}

public sealed class GOD_IsEditor : GOU_Data
{
    public override SValue GetValueData() => SValue.Ctor(Application.isEditor);
}

/// <summary>Whether the object is tagged as one that only the editor shows.</summary>
public sealed class GOD_IsDesignTime : GOU_Data
{
    public override SValue GetValueData() => SValue.Ctor(CompareTag("EditorOnly"));
}

public sealed class GOD_IsWXMiniProgram : GOU_Data
{
    /// <summary>Asks for the platform that the game runs on, not for that of the build, which may run elsewhere.</summary>
    public bool runtimeOnly;

    public override SValue GetValueData() =>
        SValue.Ctor(runtimeOnly ? EngineAPIWrapperBase.ApplicationAPI.isWXMiniProgramRuntime : EngineAPIWrapperBase.ApplicationAPI.isWXMiniProgram);
}

public sealed class GOD_LocalizationRegion : GOU_Data
{
    public override SValue GetValueData()
    {
        SValue value = default;
        value.Set(Locale.curRegion);
        return value;
    }
}
