using System;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>From its making on, the signals that would end the process ask for a clean end instead.</summary>
public sealed class QuitSignals : IDisposable
{
    readonly PosixSignalRegistration[] _registrations =
        Array.ConvertAll([PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP], signal => PosixSignalRegistration.Create(signal, Handle));

    public void Dispose() => Array.ForEach(_registrations, registration => registration.Dispose());

    static void Handle(PosixSignalContext context)
    {
        context.Cancel = true;
        EngineHost.RequestEnd();
    }
}
