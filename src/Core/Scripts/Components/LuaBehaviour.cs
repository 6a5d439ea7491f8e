using System;
using Engine;
using NativeLua;

namespace Morvek.Core;

/// <summary>
/// A component whose behaviour is a Lua script: its functions Awake, Start, Update and so on are called when those of a component are.
/// Each component runs the script in an environment of its own. Main thread only.
/// </summary>
public sealed partial class LuaBehaviour : Behaviour
{
    public const string DefaultScriptFile = "LuaBehaviour.lua";

    /// <summary>The functions that are called by themselves.</summary>
    public enum FunctionIndex { Awake, Start, Update, OnDestroy, OnEnable, OnDisable, _Count }

    public static readonly string[] FunctionIndexNames = Enum.GetNames<FunctionIndex>();

    static int _instIdGen = 1;

    /// <summary>Below the folder of the scripts.</summary>
    [Stored] internal string m_sourcePath = "";

    readonly Coros m_coros = new();
    bool m_awaked;

    /// <summary>Set before the component wakes.</summary>
    public string sourcePath
    {
        get => m_sourcePath;
        set => m_sourcePath = value;
    }

    public string sourceFullPath => $"{LuaTinker.ROOT}/{m_sourcePath}";

    public bool HasSourceChanged() => SourceCache.watchDog.FileHasChanged(sourceFullPath);

    void Awake()
    {
        // A hidden copy, from which a pool makes its instances: the script runs in those.
        if (PrefabPool.isMakingTemplate) return;
        m_awaked = true;
        Run(FunctionIndex.Awake);
    }

    void Start() => Run(FunctionIndex.Start);
    void OnEnable() => Run(FunctionIndex.OnEnable);
    void OnDisable() => Run(FunctionIndex.OnDisable);
    void Update() => Run(FunctionIndex.Update);

    /// <summary>What fails meanwhile is this component's.</summary>
    void Run(FunctionIndex index)
    {
        object? outer = LuaErrors.Caller;
        LuaErrors.Caller = this;
        try
        {
            Call(index);
            if (index == FunctionIndex.Update) m_coros.Update(Time.deltaTime);
        }
        finally
        {
            LuaErrors.Caller = outer;
        }
    }

    void OnDestroy()
    {
        Run(FunctionIndex.OnDestroy);
        GC(false);
        m_awaked = false;
    }

    /// <summary>For a new Lua state, or changed scripts when the compiled ones have been given up.</summary>
    public static void ReloadAll()
    {
        foreach (LuaBehaviour component in FindObjectsOfType<LuaBehaviour>(true)) component.Reload();
    }

    /// <summary>The components do nothing more until they are reloaded.</summary>
    public static void CloseAll()
    {
        foreach (LuaBehaviour component in FindObjectsOfType<LuaBehaviour>(true)) component.Close();
    }

    public static bool IsBuildinFunction(string name) => Array.IndexOf(FunctionIndexNames, name) >= 0;
    public static int GenInstId() => _instIdGen++;

    /// <summary>Kept for callers; the game starts the scripts.</summary>
    public static void EnsureLuaVM() { }
}
