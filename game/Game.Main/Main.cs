using Engine;
using Launcher;
using Morvek.Base;
using PlumeGame;
using PlumeLua;

/// <summary>The game: the launcher creates it when everything is loaded, and calls it from then on.</summary>
public sealed class Main : IBehaviour
{
    const int FramesBeforeCurtain = 2;

    int _frames;

    public IBehaviour Create(object owner) => this;

    public void Awake()
    {
        ULogFile.Shared.instance.Log("Game.Main, protocol {0}", NetProto.Protocol.Version);
        EngineAPIWrapperBase.RuntimePrefsAPI.Set("CURRENT_ASSETS_VERSION", 0);
        new GameObject("World").AddComponent<World>();
        LuaStarter.Initialize();
    }

    public void Update()
    {
        ScriptRunner.Step();
        if (++_frames == FramesBeforeCurtain) RaiseCurtain();
    }

    public void LateUpdate() { }
    public void OnGUI() { }
    public void OnApplicationPause(bool paused) { }
    public void OnApplicationQuit() => LuaStarter.Uninitialize();
    public void OnDestroy() { }

    /// <summary>The world has been drawn behind the loading screen.</summary>
    static void RaiseCurtain()
    {
        SimpleProgressUIBaseAPI.Close();
        GameObject? marker = GameObject.Find("ApplicationStartupMarker");
        if (marker != null) EngineObject.Destroy(marker);
    }
}
