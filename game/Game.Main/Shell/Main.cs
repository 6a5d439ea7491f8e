using System;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;
using PlumeLua;

/// <summary>The game: the launcher creates it when everything is loaded, and calls it from then on.</summary>
public sealed class Main : IBehaviour
{
    /// <summary>The size of the program's window below which nobody can drag it: the widest screens of the game just fit in.</summary>
    static readonly Engine.Vector2 s_smallestWindow = new(660, 480);

    readonly Action[] _steps;
    IBaseMain? _base;
    object? _owner;

    public Main() => _steps =
    [
        () => _base?.Update(),
        ScriptRunner.Step,
        LogSending.Step,
        static () =>
        {
            if (VFXManager.valid) VFXManager.sharedInstance!.Tick(Engine.Time.deltaTime);
        },
        static () =>
        {
            if (Network.Networker.valid) Network.Networker.sharedInstance!.Update(Engine.Time.unscaledDeltaTime);
        },
    ];

    public IBehaviour Create(object owner)
    {
        _owner = owner;
        return this;
    }

    public void Awake()
    {
        ULogFile.Shared.instance.Log("Game.Main, protocol {0}", NetProto.Protocol.Version);
        Engine.Canvas.smallestWindow = s_smallestWindow;
        PlumeGame.AOT.Setup.InitCoreLib();
        // This has to be set before the first effect is loaded.
        if (VFXffectSimplifierAPI.cfgSettings is { } settings) settings.ready = true;
        _base = IBaseMain.CreateInstance()!;
        _base.Create(_owner);
        _base.Awake();
        _base.PostEnter();
        GameLine.SetUp();
        GameSetting.ListenToServer();
        GameRules.Own.ListenToServer();
    }

    /// <summary>Each step has its turn, whatever becomes of the others.</summary>
    public void Update()
    {
        foreach (Action step in _steps) Utils.PCall(step);
    }

    public void LateUpdate() => _base?.LateUpdate();
    public void OnGUI() => _base?.OnGUI();

    public void OnApplicationPause(bool paused)
    {
        Sounds.Hold(paused);
        _base?.OnApplicationPause(paused);
    }

    public void OnApplicationQuit() => _base?.OnApplicationQuit();

    public void OnDestroy()
    {
        _base?.PostExit();
        _base?.OnDestroy();
    }
}
