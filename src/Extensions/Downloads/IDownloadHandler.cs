namespace Morvek.Modules.Downloader;

/// <summary>Transfers the file of one request.</summary>
public interface IDownloadHandler
{
    void OnStart();
    void OnPause(bool paused);

    /// <summary>Once a frame; false when there is nothing more to do.</summary>
    bool Update();

    void OnCancel();
}
