namespace Morvek.Base;

/// <summary>The entry object of the game-logic module. The launcher creates it and passes the engine's callbacks on.</summary>
public interface IBehaviour
{
    void Awake();
    /// <summary>Called first, with the launcher's scene object.</summary>
    IBehaviour? Create(object owner);
    void OnApplicationQuit();
    void OnDestroy();
    void OnGUI();
    void Update();
    void LateUpdate();
    void OnApplicationPause(bool paused);
}
