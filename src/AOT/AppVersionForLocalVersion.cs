/// <summary>The application version that the built-in version data were made for.</summary>
public static class AppVersionForLocalVersion
{
    public const string APP_VERSION = "1.3.0";
}
