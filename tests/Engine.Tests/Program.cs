using System.Threading.Tasks;
using Xunit.MicrosoftTestingPlatform;

namespace Engine.Tests;

/// <summary>Runs the tests, or, as a child of one of them, a scenario that ends its process.</summary>
static class Program
{
    static async Task<int> Main(string[] arguments) => arguments is [ChildProcess.Option, var scenario, var root]
        ? Host.Scenarios.Run(scenario, root)
        : await TestPlatformTestFramework.RunAsync(arguments, SelfRegisteredExtensions.AddSelfRegisteredExtensions);
}
