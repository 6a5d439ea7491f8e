/*
 * Receives the events that AnimEventDispatcher takes out of its queue; each call comes during
 * HandleEventQueue, after the listeners of the same event, and not at the moment the clip reports
 * it.
 */
namespace DarAdiva;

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
