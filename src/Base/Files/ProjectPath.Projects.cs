namespace Morvek.Base;

// Folders of the project that the game was made in: a built game has none.
partial class ProjectPath
{
    public const string BuildProject_NameTag = "_build", RemoteProject_NameTag = "_remote", SourceCodeProject_NameTag = "src_";

    public static string GetProjectRootPath() => "";
    public static string GetProjectEngineTempPath() => "";
    public static string GetProjectEngineRootPath() => "";
    public static string GetProjectEngineDataPath() => "";
    public static string GetProjectRootName() => "";
    public static string GetProjectEngineRootName() => "";
    public static string GetBuildProjectPath() => "";
    public static string GetRemoteProjectPath() => "";
    public static string GetMainProjectPath() => "";

    public static bool IsBuildProject() => false;
    public static bool IsRemoteProject() => false;
    public static bool IsSourceCodeProject() => false;
    public static bool IsMainProject() => true;

    /// <summary>The name without "_build" at its end, then without "_remote".</summary>
    public static string RemoveProjectNameTag(string name) => RemoveEnd(RemoveEnd(name, BuildProject_NameTag), RemoteProject_NameTag);

    static string RemoveEnd(string name, string end) => name.EndsWith(end, System.StringComparison.Ordinal) ? name[..^end.Length] : name;
}
