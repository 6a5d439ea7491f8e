using System;
using System.Collections.Generic;
using System.IO;

namespace Engine;

/// <summary>What a server, or a file in its place, answers.</summary>
/// <param name="Length">-1 when it is not known beforehand.</param>
/// <param name="Owner">Ended together with the body.</param>
sealed record WebAnswer(int Code, string Reason, Stream Body, long Length, IDisposable Owner) : IDisposable
{
    internal Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);

    internal bool IsSuccess => Code is >= 200 and < 300;

    public void Dispose()
    {
        Body.Dispose();
        Owner.Dispose();
    }
}
