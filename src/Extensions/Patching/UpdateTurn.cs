using System;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

/// <summary>Games that run in the same folder share the copy of the data. Only one at a time may change it.</summary>
sealed class UpdateTurn : IDisposable
{
    IDisposable? _turn;

    internal bool IsTaken => _turn != null;

    /// <summary>False while another game has the turn.</summary>
    internal bool TryTake() => (_turn ??= FolderTurn.Try(ProjectPath.persistentDataPath_StreamingAssets)) != null;

    public void Dispose() => _turn?.Dispose();
}
