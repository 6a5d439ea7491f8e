namespace Assets.Plugins.Launcher;

/// <summary>The sets of servers that the settings name, and which of them the program works with.</summary>
public partial class ApplicationWorkingEnv : ApplicationWorkingEnvAPI
{
}
