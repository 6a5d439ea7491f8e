using System;
using System.IO;
using DBConfig;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>Loads what every other state needs.</summary>
sealed class StartupState(IGameScene scene) : GameStateBase(scene, GameStateId.Startup)
{
    readonly LoadingTask _task = new();
    bool _isOver;

    public static bool done { get; private set; }

    public static void ExportAPIs(Dataset? exports) => exports?.Set<Func<bool>>(nameof(StartupStateAPI.API_get_done), static () => done);

    public override void OnEnter(StateCue cue)
    {
        WebGameProgressorAPI.Post(GAPoints.Event.StartupState_OnEnter);
        _task.Add("Assets", 1, static _ => Run(AssetSystemSetup.Execute));
        _task.Add("Shaders", 1, static _ => Run(AssetSystemSetup.LoadAllShaders));
        _task.Add("Warm-up", 1, static _ => Run(AssetSystemSetup.WarmupAllShaders));
        if (DBAutoLoadList.enabled) _task.Add("Tables", 1, static _ => Run(DBLoadedItems.CacheAll));
        _task.Add("Sounds", 1, static _ => Run(Sounds.Start));
        _task.Add("Player's settings", 1, static _ => Run(PlayerSettings.Apply));
        _task.Add("Scripts", 1, static _ => Run(LuaStarter.Initialize));
        _task.Add("Settings", 1, static _ => Run(LoadSettings));
        _task.Start();
    }

    public override bool OnUpdate(float deltaTime)
    {
        _task.Tick();
        // What did not load is missed where it is used; a player waits for nothing that will not come.
        if (_task.state == LoadingTask.State.Loading) return true;
        done = true;
        if (!_isOver)
        {
            StartClock.Mark("shaders, tables and scripts");
            LevelLoadingState.Go(GameStateId.Login);
        }
        _isOver = true;
        return true;
    }

    public override void OnLeave(StateCue cue) => DataErrors.Settle(isLast: true);

    /// <summary>They are the text of a Lua table, and lie beside the scripts. The first scene may have others.</summary>
    static void LoadSettings() => UConfig.sharedInstance?.AddFromFile("UConfig.lua", Path.GetDirectoryName(ProjectPath.LUAFILE_LUA_ROOT));

    /// <summary>One that fails is in the log, and takes none of the later ones with it.</summary>
    static LoadingTask.State Run(Action step)
    {
        Utils.PCall(step);
        return LoadingTask.State.Done;
    }
}
