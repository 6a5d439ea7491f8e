namespace Morvek.Modules.Downloader;

/// <summary>A file of a download list.</summary>
public sealed class Downloadable
{
    public string name = "", hash = "";
    public ulong size;
    /// <summary>Its path below the download folder.</summary>
    public string file = "";
}
