namespace Engine;

/// <summary>A running web request.</summary>
public sealed class WebRequestOperation : AsyncOperation
{
    internal WebRequestOperation(WebRequest request) => this.request = request;

    public WebRequest request { get; }

    /// <summary>True as soon as the transfer has ended; <see cref="AsyncOperation.completed"/> is raised in the frame after that.</summary>
    public override bool isDone => request.isDone;

    public override float progress => request.downloadProgress;
}
