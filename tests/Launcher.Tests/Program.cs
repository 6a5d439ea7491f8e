using System.Threading.Tasks;
using Xunit.MicrosoftTestingPlatform;

namespace Launcher.Tests;

/// <summary>Runs the tests, or, as a child of one of them, a launch in a process of its own.</summary>
static class Program
{
    static async Task<int> Main(string[] arguments) => arguments is [ChildProcess.Option, var scenario, var root]
        ? Launch.LaunchScenario.Run(scenario, root)
        : await TestPlatformTestFramework.RunAsync(arguments, SelfRegisteredExtensions.AddSelfRegisteredExtensions);
}
