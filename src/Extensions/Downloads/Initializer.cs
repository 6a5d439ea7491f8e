using Engine;

namespace Morvek.Modules.Downloader;

static class Initializer
{
    /// <summary>Makes the object that runs requests and downloads. It outlives all scenes.</summary>
    [StartupHook(StartupPhase.AfterFirstScene)]
    static void Init()
    {
        var owner = new GameObject("[Downloader]");
        EngineObject.DontDestroyOnLoad(owner);
        owner.AddComponent<Scheduler>();
        owner.AddComponent<Downloader>();
    }
}
