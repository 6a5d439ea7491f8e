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

    internal PlaceOpening(string name)
    {
        _path = SceneLoader.GetLevelFullPath(name);
        if (!IsOpen && ABMApi.LoadAsync(_path, OpenScene, null, null, AssetLoadFlag.None) == ID64.Zero) HasFailed = true;
    }

    internal bool HasFailed { get; private set; }
    internal bool IsOpen => SceneManager.GetActiveScene().path == _path;
    internal float Progress => IsOpen ? 1 : _opening?.progress ?? 0;

    void OpenScene(HandleRef<AssetObject> bundle, object? context)
    {
        _opening = !bundle.IsNull() ? SceneLoader.LoadSceneAsync(Path.GetFileNameWithoutExtension(_path), bundle) : null;
        HasFailed = _opening == null;
    }
}
