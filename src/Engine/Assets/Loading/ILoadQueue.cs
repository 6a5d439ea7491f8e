namespace Engine;

/// <summary>Carries out the requests for bundles and assets. Tests put their own in place, keep the requests and finish them by hand.</summary>
public interface ILoadQueue
{
    /// <summary>Must not finish the request within the call.</summary>
    void Add(LoadRequest request);
}
