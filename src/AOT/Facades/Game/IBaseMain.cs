using System;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>The root game behaviour, as the game-logic module creates and drives it.</summary>
public abstract class IBaseMain : IBehaviour
{
    public static Func<IBaseMain?>? API_CreateInstance;

    protected GameObject? m_gameObject;
    public Action? onEnter, onExit, onLateUpdate;
    /// <summary>Gets the seconds since the frame before.</summary>
    public Action<float>? onUpdate;
    public Action<bool>? onPause;

    static IBaseMain() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(IBaseMain), "PlumeGame.BaseMain", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    public static IBaseMain? CreateInstance() => API_CreateInstance?.Invoke();

    public GameObject? gameObject => m_gameObject;
    public Transform? transform => m_gameObject?.transform;

    /// <param name="owner">The launcher's scene object.</param>
    public IBehaviour? Create(object? owner)
    {
        if (owner is GameObject found) m_gameObject = found;
        return this;
    }

    public abstract void Awake();
    public abstract void OnApplicationQuit();
    public abstract void OnDestroy();
    public abstract void OnGUI();
    public abstract void Update();
    public abstract void LateUpdate();
    public abstract void OnApplicationPause(bool status);

    /// <summary>The game calls these two around its life: the camera that outlives scenes comes and goes with them.</summary>
    public abstract void PostEnter();
    public abstract void PostExit();
}
