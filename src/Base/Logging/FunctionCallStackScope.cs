using System;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>Names the region of code that runs until the end of a block in the process-wide <see cref="FunctionCallStack"/>.</summary>
public struct FunctionCallStackScope : IDisposable
{
    bool _valid;
    int _guid;

    public FunctionCallStackScope(
        int id, string? extra = null, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) { }

    public FunctionCallStackScope(
        string? extra, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) : this(0, extra, file, line) { }

    public readonly bool valid => _valid;
    public readonly int guid => _guid;

    public static int GenId() => 0;

    public void Dispose() => _valid = false;

    /// <summary>Ends the region wherever it stands in the stack; for regions that do not end in reverse order.</summary>
    public bool Remove() => false;
}
