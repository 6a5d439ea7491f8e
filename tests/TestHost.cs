using System;
using System.IO;
using Engine;

/// <summary>The one host of a test project, made by the first test that asks; it lives as long as the process.</summary>
static class TestHost
{
    static HeadlessHost? s_host;

    public static HeadlessHost Get()
    {
        if (s_host != null) return s_host;
        string root = Directory.CreateTempSubdirectory("engine-tests-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(root, true);
        s_host = new HeadlessHost(new HostOptions { Profile = HostProfile.SimulatedAndroid with { Root = root } });
        s_host.Start();
        return s_host;
    }
}
