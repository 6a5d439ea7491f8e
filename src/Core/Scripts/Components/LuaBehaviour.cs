using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Morvek.Core;

/// <summary>
/// A component whose behaviour is a Lua script: its functions Awake, Start, Update and so on are called when those of a component are.
/// Each component runs the script in an environment of its own. Main thread only.
/// </summary>
public sealed partial class LuaBehaviour : Behaviour, ISpawnable
{
    public const string DefaultScriptFile = "LuaBehaviour.lua";

    /// <summary>The functions that are called by themselves.</summary>
    public enum FunctionIndex { Awake, Start, Update, OnDestroy, OnEnable, OnDisable, _Count }

    public static readonly string[] FunctionIndexNames = Enum.GetNames<FunctionIndex>();

    static readonly LuaTasker.RawSourceLoaderFunc s_load = static (L, path) => SourceCache.Get(L).RawLoadFromFile(path, false);
    static readonly lua_CFunction s_reportFailure = static L =>
    {
        s_hasFailed = true;
        return LuaErrors.ReportRunTimeError(L);
    };

    static bool s_hasFailed;
    static int s_instIdGen = 1;

    /// <summary>Below the folder of the scripts.</summary>
    [Stored] internal string m_sourcePath = "";

    internal readonly Coros _coros = new();
    bool _awaked;
    /// <summary>In which the object went back to its pool. A part that is hidden does not hear when it comes out again.</summary>
    int _frameOfReturn = -1;
    int _instanceId;

    /// <summary>By <see cref="FunctionIndex"/>; null until the script is loaded, and again when its Lua state has been closed.</summary>
    LuaFunctor?[]? _functions;
    Dictionary<string, LuaFunctor>? _methods;

    /// <summary>Keeps the script's variables also when none of its functions uses them by name.</summary>
    LuaTable? _environment;

    /// <summary>Set before the component wakes.</summary>
    public string sourcePath
    {
        get => m_sourcePath;
        set => m_sourcePath = value;
    }

    public string sourceFullPath => $"{ScriptPaths.ROOT}/{m_sourcePath}";

    public bool HasSourceChanged() => SourceCache.watchDog.FileHasChanged(sourceFullPath);

    void Awake()
    {
        // A hidden copy, from which a pool makes its instances: the script runs in those.
        if (PrefabPool.isMakingTemplate) return;
        _awaked = true;
        Run(FunctionIndex.Awake);
    }

    void Start() => Run(FunctionIndex.Start);
    void OnEnable() => Run(FunctionIndex.OnEnable);

    void OnDisable()
    {
        Run(FunctionIndex.OnDisable);
        // It disappears into the pool.
        if (_frameOfReturn == Time.frameCount) _coros.EndUse();
    }

    void Update() => Run(FunctionIndex.Update);

    /// <summary>The next use starts its own routines. Those of the script's beginning go on: it has only one.</summary>
    public void OnDespawned()
    {
        _frameOfReturn = Time.frameCount;
        _coros.EndUse();
    }

    void OnSpawned() => _frameOfReturn = -1;

    /// <summary>Calls the script's function. Errors that are logged meanwhile count as this component's.</summary>
    void Run(FunctionIndex index)
    {
        object? outer = LuaErrors.Caller;
        bool wasBeginning = _coros.IsBeginning;
        (LuaErrors.Caller, _coros.IsBeginning) = (this, index is FunctionIndex.Awake or FunctionIndex.Start);
        try
        {
            Call(index);
            if (index == FunctionIndex.Update) _coros.Update(Time.deltaTime);
        }
        finally
        {
            (LuaErrors.Caller, _coros.IsBeginning) = (outer, wasBeginning);
        }
    }

    void OnDestroy()
    {
        Run(FunctionIndex.OnDestroy);
        GC(false);
        _awaked = false;
    }

    /// <summary>
    /// Loads the scripts of all components anew, for a new Lua state or for scripts that have changed; the compiled ones must have been given up.
    /// </summary>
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
    public static int GenInstId() => s_instIdGen++;

    /// <summary>Kept for callers; the game starts the scripts.</summary>
    public static void EnsureLuaVM() { }

    /// <summary>Runs the script anew, with new variables. One that fails is reported, and the component then does nothing.</summary>
    public void Reload()
    {
        GC(false);
        LuaErrors.Forget(this);
        nint L = LuaTasker.GetLuaMainThread();
        if (!_awaked || L == 0) return;
        _functions ??= new LuaFunctor?[(int)FunctionIndex._Count];
        if (m_sourcePath == "") return;

        int top = lua_gettop(L);
        lua_checkstack(L, 8);
        bool wasBeginning = _coros.IsBeginning;
        _coros.IsBeginning = true;
        try
        {
            int environment = PushEnv(L), id = _instanceId;
            _environment = new LuaTable(L, environment, false);
            LuaTasker.ResultCode result = LuaTasker.RunFileOnMainThreadEx(m_sourcePath, s_load, EnvType.Default, environment, null, s_reportFailure);
            bool hasFailed = s_hasFailed || result != LuaTasker.ResultCode.OK;
            s_hasFailed = false;
            if (id != _instanceId) return;   // the script has closed its own component
            if (hasFailed) GC(false);
            else CollectFunctions(L, environment);
        }
        finally
        {
            _coros.IsBeginning = wasBeginning;
            lua_settop(L, top);
        }
    }

    int PushEnv(nint L)
    {
        lua_newtable(L);
        int environment = lua_gettop(L), id = _instanceId = GenInstId();
        ObjectCache.AddGCCallback(L, environment, _ => { if (id == _instanceId) GC(true); }, false);

        LuaTinker.PushObject(L, this);
        lua_pushvalue(L, -1);
        lua_rawseti(L, environment, 0);
        lua_setfield(L, environment, "this");
        LuaTinker.PushObject(L, transform);
        lua_setfield(L, environment, "transform");
        LuaTinker.PushObject(L, gameObject);
        lua_setfield(L, environment, "gameObject");
        foreach (luaL_Reg function in LuaBehaviourLibrary.Functions)
        {
            LuaTinker.PushObject(L, this);
            lua_pushcclosure(L, function.func!, 1);
            lua_setfield(L, environment, function.name!);
        }
        return environment;
    }

    void CollectFunctions(nint L, int environment)
    {
        lua_pushnil(L);
        while (lua_next(L, environment))
        {
            if (lua_type(L, -2) == LUA_TSTRING && lua_isfunction(L, -1))
            {
                string name = lua_tostring(L, -2);
                var function = new LuaFunctor(L, -1, true, null);
                (_methods ??= [])[name] = function;
                int index = Array.IndexOf(FunctionIndexNames, name);
                if (index is >= 0 and < (int)FunctionIndex._Count) _functions![index] = function;
            }
            lua_pop(L, 1);
        }
    }

    /// <summary>Gives up the script until it is reloaded.</summary>
    public void Close() => GC(false);

    /// <param name="fromLua">The Lua state is being closed. The script is loaded again when there is a new one.</param>
    public void GC(bool fromLua)
    {
        _instanceId = 0;
        _coros.Clear(fromLua);
        if (fromLua) _functions = null;
        else if (_functions != null) Array.Clear(_functions);
        if (_methods != null)
        {
            foreach (LuaFunctor function in _methods.Values) function.Dispose();
        }
        _methods = null;
        _environment?.Dispose();
        _environment = null;
    }

    // Functions that the script does not have are not called.

    public readonly record struct FuncInfo(string Key, LuaFunctor Value) : IComparable<FuncInfo>
    {
        public int CompareTo(FuncInfo other) => string.Compare(Key, other.Key, StringComparison.CurrentCulture);
    }

    public void Call(FunctionIndex index) => Find(index)?.Invoke();
    public void Call<T>(FunctionIndex index, T arg) => Find(index)?.Invoke(arg);
    public void Call<T1, T2>(FunctionIndex index, T1 a, T2 b) => Find(index)?.Invoke(a, b);
    public void Call<T1, T2, T3>(FunctionIndex index, T1 a, T2 b, T3 c) => Find(index)?.Invoke(a, b, c);

    public void Call(string name) => Find(name)?.Invoke();
    public void Call<T>(string name, T arg) => Find(name)?.Invoke(arg);
    public void Call<T1, T2>(string name, T1 a, T2 b) => Find(name)?.Invoke(a, b);
    public void Call<T1, T2, T3>(string name, T1 a, T2 b, T3 c) => Find(name)?.Invoke(a, b, c);

    public LuaFunctor? GetMethod(string name) => _methods?.GetValueOrDefault(name);

    /// <summary>In the order of their names; null without a script.</summary>
    public FuncInfo[]? GetMethods() =>
        _methods?.Where(method => method.Value).Select(method => new FuncInfo(method.Key, method.Value)).Order().ToArray();

    LuaFunctor? Find(FunctionIndex index) =>
        IsLoaded() && (uint)index < (uint)FunctionIndex._Count ? _functions![(int)index] : null;

    LuaFunctor? Find(string name) => IsLoaded() ? GetMethod(name) : null;

    /// <summary>Loads the script at the first call.</summary>
    bool IsLoaded()
    {
        if (_functions == null) Reload();
        return _functions != null;
    }
}
