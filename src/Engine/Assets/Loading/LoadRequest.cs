namespace Engine;

/// <summary>A load of two halves: workers read, then the main thread makes the objects piece by piece.</summary>
public abstract class LoadRequest : AsyncOperation
{
    /// <summary>False while the next piece waits for a worker.</summary>
    private protected virtual bool IsReady => true;

    /// <summary>Makes one piece, waiting for its worker if need be; true when it was the last.</summary>
    private protected virtual bool Step() => true;

    internal virtual bool Uses(BundleContents bundle) => false;

    internal bool CanRun => !isDone && IsReady;

    internal void Run()
    {
        if (Step()) Complete();
    }

    /// <summary>Does the rest at once.</summary>
    public void Finish()
    {
        while (!isDone) Run();
    }
}
