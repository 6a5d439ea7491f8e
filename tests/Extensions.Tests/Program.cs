using System;
using System.IO;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Extensions.Tests.Patching;
using Morvek.Modules.Downloader;
using Xunit.MicrosoftTestingPlatform;

/// <summary>Runs the tests, or, as a child of one of them, an update or a download that nobody ends in order.</summary>
static class Program
{
    static async Task<int> Main(string[] arguments)
    {
        if (arguments is not [ChildProcess.Option, var scenario, var root])
            return await TestPlatformTestFramework.RunAsync(arguments, Extensions.Tests.SelfRegisteredExtensions.AddSelfRegisteredExtensions);
        string[] words = scenario.Split(' ');
        return words[0] == PatchScenario.Word ? PatchScenario.Run(words, root) : Download(scenario, root);
    }

    /// <summary>Says a word when the first bytes are there.</summary>
    static int Download(string url, string root)
    {
        TextWriter answers = Console.Out;
        Console.SetOut(TextWriter.Null);
        new HeadlessHost(new HostOptions { Profile = HostProfile.SimulatedAndroid with { Root = root }, Modules = ["Morvek_Base"] }).Start();
        DownloadRequest request = Downloader.DownloadAsync(DownloadContent.Get(url, root + "/file"));
        while (request.downloadedBytes == 0)
        {
            Downloader.UpdateAll();
            Thread.Sleep(1);
        }
        answers.WriteLine("begun");
        request.WaitForCompletion();
        return 0;
    }
}
