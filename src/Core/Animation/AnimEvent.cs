using System;

namespace DarAdiva;

/// <summary>A moment of an animation that waits to take effect.</summary>
public sealed class AnimEvent(int guid) : IDisposable
{
    /// <summary>Changes with every use of the pooled record; 0 while it lies in the pool.</summary>
    public int guid = guid;
    public AnimEventId id;
    public int intValue;
    public float floatValue;
    public string stringValue = "";

    public void Reset() => (guid, id, intValue, floatValue, stringValue) = (0, AnimEventId.Undefine, 0, 0, "");

    public void Dispose() => Reset();
}

/// <summary>The code of the game that animations act on.</summary>
public interface IAnimEventInterface
{
    void OnAnimEvent_ActionBegin();
    void OnAnimEvent_ActionEnd();
    void OnAnimEvent_AnimEnd();
    void OnAnimEvent_Missile(int index);
    void OnAnimEvent_Hit(int index);
    void OnAnimEvent_PlaySFX(string name);
    void OnAnimEvent_PlayVFX(string name);
    void OnAnimEvent_FootStep();
    void OnAnimEvent_Command(string cmd);
    void OnAnimEvent_CameraShake(int shakeId);
    void OnAnimEvent_CameraZoom(int zoomId);
    void OnAnimEvent_SetLayer(int layerId, string path);
    void OnAnimEvent_StopVFX(int index);
}
