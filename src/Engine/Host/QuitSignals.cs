using System;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// The signals that would end the process ask for a clean end instead. Before the first frame nobody could hear that, for example while a screen does not
/// answer: until then they end the process at once.
/// </summary>
public sealed class QuitSignals : IDisposable
{
    readonly PosixSignalRegistration[] _registrations =
        Array.ConvertAll([PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP], signal => PosixSignalRegistration.Create(signal, Handle));

    public void Dispose() => Array.ForEach(_registrations, registration => registration.Dispose());

    static void Handle(PosixSignalContext context)
    {
        context.Cancel = EngineHost.Current is { HasBegun: true };
        EngineHost.RequestEnd();
    }
}
