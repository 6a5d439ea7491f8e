using System.Threading.Tasks;
using Xunit.MicrosoftTestingPlatform;

/// <summary>Runs the tests, or, as a child of one of them, a scenario in a process of its own.</summary>
static class Program
{
    static async Task<int> Main(string[] arguments) => arguments is [ChildProcess.Option, var scenario, var root]
        ? Scenarios.Run(scenario, root)
        : await TestPlatformTestFramework.RunAsync(arguments, Base.Tests.SelfRegisteredExtensions.AddSelfRegisteredExtensions);
}
