using System;
using System.Runtime.CompilerServices;
using System.Threading;

namespace Morvek.Base;

/// <summary>Names the region of code that runs until the end of a block in the process-wide <see cref="FunctionCallStack"/>.</summary>
public struct FunctionCallStackScope : IDisposable
{
    static int s_idGen;
    internal static volatile bool _disabled;

    FunctionCallStack.Regions? _regions;
    int _guid;

    public FunctionCallStackScope(int id, string? extra = null, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        if (_disabled) return;
        _regions = FunctionCallStack.OfThisThread;
        _guid = GenId();
        _regions.Push(new FunctionCallStack.Info { path = file, line = line, id = id, guid = _guid, extra = extra });
    }

    public FunctionCallStackScope(string? extra, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
        : this(0, extra, file, line) { }

    public readonly bool valid => _regions != null;
    public readonly int guid => _guid;

    public static int GenId() => Interlocked.Increment(ref s_idGen) & int.MaxValue;

    /// <summary>Ends the region. One that ends before a younger region of its thread stays on the stack; <see cref="Remove"/> is for those.</summary>
    public void Dispose()
    {
        if (_regions == null) return;
        (FunctionCallStack.Regions regions, int guid) = (_regions, _guid);
        this = default;
        if (regions.Pop(guid)) return;
        _disabled = true;
        FunctionCallStack.sharedInstance.Clear();
        ULogFile.Shared.instance.LogError("FunctionCallStackScope stack overflow!");
    }

    /// <summary>Ends the region wherever it stands on the stack; false when it is not there.</summary>
    public bool Remove()
    {
        if (_regions == null || !_regions.Remove(_guid)) return false;
        this = default;
        return true;
    }
}
