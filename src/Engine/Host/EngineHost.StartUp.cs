using System;
using System.Collections.Generic;
using System.IO;
using System.Reflection;
using System.Threading.Tasks;

namespace Engine;

public abstract partial class EngineHost
{
    /// <summary>Brings the engine up to the first frame.</summary>
    public void Start()
    {
        if (Current != null) throw new InvalidOperationException("The engine was started before; a process runs one host.");
        Current = this;
        StartClock.Mark("the program");
        MainThread.Bind();
        HostStopwatch.HostClock = Clock;
        Application.Profile = Options.Profile;
        ConsoleLog.Sink = new LogSink(Application.consoleLogPath, Options.LogToConsole);
        Guard.Run(MakeDeviceFolders);
        CrashReports.Listen();
        Screen.TakeProfile();
        // A window takes longer to open than all modules.
        Task<StartupHooks> loading = Task.Run(() => new StartupHooks(LoadModules(Options.Modules)));
        OpenDevices();
        StartClock.Mark("window and sound");

        StartupHooks hooks = loading.GetAwaiter().GetResult();
        BuiltinAssets.MountPackage();
        hooks.Run(StartupPhase.ModulesLoaded);
        hooks.Run(StartupPhase.BeforeFirstScene);
        StartClock.Mark("modules");
        if (Options.FirstScene != null) LoadFirstScene(Options.FirstScene);
        hooks.Run(StartupPhase.AfterFirstScene);
        Time.MarkStart(Clock.Now);
    }

    /// <summary>A device has them before a program runs for the first time.</summary>
    static void MakeDeviceFolders()
    {
        foreach (string folder in new[] { Application.persistentDataPath, Application.temporaryCachePath })
            if (folder != "") Directory.CreateDirectory(folder);
    }

    static void LoadFirstScene(string name)
    {
        SceneManager.LoadScene(name);
        SceneSwitches.Run();
    }

    /// <summary>By force: the platform loads a module at its first use, and look-ups by name would miss it until then.</summary>
    static List<Assembly> LoadModules(IEnumerable<string> names)
    {
        List<Assembly> modules = [typeof(EngineHost).Assembly];
        foreach (string name in names)
        {
            try
            {
                modules.Add(Assembly.Load(name));
            }
            catch (Exception failure) when (failure is IOException or BadImageFormatException)
            {
                Debug.LogError($"Module '{name}' is left out: {failure.Message}");
            }
        }
        return modules;
    }
}
