using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>Opens a place: first its bundle, then its scene. Nothing happens when that scene is open already.</summary>
sealed class PlaceOpening
{
    readonly string _path;
    AsyncOperation? _opening;
    bool _isMissing;

    internal PlaceOpening(string name)
    {
        _path = SceneLoader.GetLevelFullPath(name);
        if (!IsOpen && ABMApi.LoadAsync(_path, OpenScene, null, null, AssetLoadFlag.None) == ID64.Zero) _isMissing = true;
    }

    /// <summary>Also a scene that cannot be read ends its opening, and is not open then.</summary>
    internal bool HasFailed => _isMissing || (_opening is { isDone: true } && !IsOpen);
    internal bool IsOpen => SceneManager.GetActiveScene().path == _path;
    internal float Progress => IsOpen ? 1 : _opening?.progress ?? 0;

    void OpenScene(HandleRef<AssetObject> bundle, object? context)
    {
        _opening = !bundle.IsNull() ? SceneLoader.LoadSceneAsync(Path.GetFileNameWithoutExtension(_path), bundle) : null;
        _isMissing = _opening == null;
    }
}
