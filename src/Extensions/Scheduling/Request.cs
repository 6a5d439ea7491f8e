using System;
using System.Collections;
using Morvek.Base;

namespace Morvek.Modules.Downloader;

/// <summary>Work that the <see cref="Scheduler"/> does in steps, as far as a frame has time; a routine can wait for it. Main thread.</summary>
public class Request : IEnumerator
{
    public enum Result { Default = 0, Success = 1, Failed = 2, Cancelled = 3 }

    public enum Status { Wait = 0, Processing = 1, Complete = 2 }

    /// <summary>Called once.</summary>
    public Action<Request>? completed;

    public Result result { get; protected set; }
    public Status status { get; protected set; }
    /// <summary>From 0 to 1.</summary>
    public float progress { get; protected set; }
    public string? error { get; protected set; }

    public bool isDone => status == Status.Complete;

    public virtual object? Current => null;

    public virtual bool MoveNext() => !isDone;

    public virtual void Reset() => (completed, status) = (null, Status.Wait);

    protected virtual void OnStart() { }
    protected virtual void OnUpdated() { }
    protected virtual void OnCompleted() { }

    public void SendRequest() => Scheduler.Enqueue(this);

    public void Start()
    {
        if (status != Status.Wait) return;
        status = Status.Processing;
        OnStart();
    }

    /// <summary>False when there is nothing more to do.</summary>
    public bool Update()
    {
        if (isDone) return false;
        OnUpdated();
        return true;
    }

    public void SetResult(Result result, string? message)
    {
        (progress, this.result, error) = (1, result, message);
        status = result == Result.Default ? Status.Wait : Status.Complete;
    }

    /// <summary>Has no effect on a request that has ended.</summary>
    public void Cancel()
    {
        if (!isDone) SetResult(Result.Cancelled, null);
    }

    /// <summary>Calls the callbacks once. They may add new ones for the next time.</summary>
    public void Complete()
    {
        OnCompleted();
        Action<Request>? callback = completed;
        completed = null;
        callback?.Invoke(this);
    }

    /// <summary>A request that throws fails, and only that one: it must not keep its place, nor the others from theirs.</summary>
    internal void Guard(Action<Request> step)
    {
        try
        {
            step(this);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            if (!isDone) SetResult(Result.Failed, e.Message);
        }
    }
}
