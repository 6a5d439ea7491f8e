using System;
using System.Collections.Generic;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>The object that the framework's own objects hang below. It outlives scenes and is made when first needed.</summary>
public static partial class Root
{
    public const string Name = "[ProgramRoot]";

    internal static bool _hasInitialized;
    static GameObject? s_node;
    static Transform? s_root;
    static RootCoroutine? s_coroutine;

    public static bool hasInitialized => _hasInitialized;

    public static Transform? root
    {
        get
        {
            CheckInitialized();
            return s_root;
        }
    }

    public static GameObject? node
    {
        get
        {
            CheckInitialized();
            return s_node;
        }
    }

    public static RootCoroutine? coro
    {
        get
        {
            CheckInitialized();
            return s_coroutine;
        }
    }

    public static void Initialize()
    {
        // Once the program is quitting nobody would take a new root down.
        if (s_node != null || (BehaviourSingletonSaver._hasQuit && Application.isPlaying))
        {
            if (_hasInitialized) Debug.LogError($"Can not create {Name}!");
            return;
        }
        _hasInitialized = true;
        GameObject? found = GameObject.Find(Name);
        s_node = found != null ? found : new GameObject(Name);
        EngineUtils.RequireComponent<RootGuard>(s_node)!.hideFlags = HideFlags.HideInInspector;
        s_coroutine = EngineUtils.RequireComponent<RootCoroutine>(s_node);
        s_coroutine!.hideFlags = HideFlags.HideInInspector;
        if (Application.isPlaying) EngineObject.DontDestroyOnLoad(s_node);
        else s_node.hideFlags = HideFlags.DontSaveInEditor;
        ULogFile.Shared.instance.Log("ProgramRoot Startup!\n{0}", UDebug.GetCallStack(1));
        s_root = s_node.transform;
        s_node.tag = "EditorOnly";
    }

    /// <summary>Calls the action once, after so many seconds and never inside this call. The routine is the handle to cancel it by.</summary>
    public static IEnumerator<float>? PostCall(Action action, float delayTime) => Run(Call(action, delayTime));
    [Overloads(4)]
    public static IEnumerator<float>? PostCall<T1>(Action<T1> action, T1 arg1, float delayTime) => PostCall(() => action(arg1), delayTime);

    static IEnumerator<float>? Run(IEnumerator<float> routine) => coro is { } host && host ? host.RunCoroutine(routine, RoutineSegment.Update) : null;

    static IEnumerator<float> Call(Action action, float delayTime)
    {
        yield return delayTime;
        action();
    }

    static void CheckInitialized()
    {
        if (!_hasInitialized || s_node == null) Initialize();
    }
}
