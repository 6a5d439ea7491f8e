using System;
using System.IO;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

/// <summary>Games that run in the same folder share the copy of the data. Only one at a time may change it.</summary>
sealed class UpdateTurn : IDisposable
{
    /// <summary>The error of a file that another process has locked.</summary>
    const int InUse = 11;

    /// <summary>Locked as long as it is open; that of a killed game is closed too.</summary>
    FileStream? _hold;

    internal bool IsTaken { get; private set; }

    /// <summary>False while another game has the turn.</summary>
    internal bool TryTake()
    {
        try
        {
            _hold ??= new FileStream(ProjectPath.persistentDataPath + "/UpdateTurn", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException failure) when (failure.HResult == InUse)
        {
            return false;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Where no file can be made, the update itself will say what is wrong.
        }
        return IsTaken = true;
    }

    public void Dispose() => _hold?.Dispose();
}
