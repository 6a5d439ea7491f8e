/*
 * Hands one animation event at a time to those who act on it. Each kind of event has its own
 * delegate type and a slot, which is null while nobody listens. Dispatch picks the slot by the id
 * of the event, calls the listeners in it and then the target. The AddEventHandler and
 * RemoveEventHandler methods fill and empty the slots one listener at a time, and ClearAllSigSlots
 * empties them together.
 */
namespace DarAdiva;

partial class AnimEventDispatcher
{
    public delegate void OnAnimEvent_ActionBegin();
    public delegate void OnAnimEvent_ActionEnd();
    public delegate void OnAnimEvent_AnimEnd();
    /// <summary>
    /// A type of its own although Hit has the same shape: the handle of a script listener carries
    /// this type, so a Missile handle is refused when it is passed to the removal for Hit.
    /// </summary>
    public delegate void OnAnimEvent_Missile(int index);
    public delegate void OnAnimEvent_Hit(int index);
    public delegate void OnAnimEvent_BladeBegin();
    public delegate void OnAnimEvent_BladeEnd();
    public delegate void OnAnimEvent_PlaySFX(string name);
    public delegate void OnAnimEvent_PlayVFX(string name);
    public delegate void OnAnimEvent_FootStep();
    public delegate void OnAnimEvent_Command(string cmd);
    public delegate void OnAnimEvent_CameraShake(int shakeId);
    public delegate void OnAnimEvent_CameraZoom(int zoomId);
    public delegate void OnAnimEvent_SetLayer(int layerId, string path);
    public delegate void OnAnimEvent_StopVFX(int index);

    /// <summary>
    /// Listeners share the slot as one combined delegate and run in the order they were added. If
    /// one throws, the later ones and the target are not called.
    /// </summary>
    internal OnAnimEvent_ActionBegin? slot_OnAnimEvent_ActionBegin;
    internal OnAnimEvent_ActionEnd? slot_OnAnimEvent_ActionEnd;
    internal OnAnimEvent_AnimEnd? slot_OnAnimEvent_AnimEnd;
    internal OnAnimEvent_Missile? slot_OnAnimEvent_Missile;
    internal OnAnimEvent_Hit? slot_OnAnimEvent_Hit;
    /// <summary>Kept for scripts that listen; no animation tells of blades.</summary>
    internal OnAnimEvent_BladeBegin? slot_OnAnimEvent_BladeBegin;
    internal OnAnimEvent_BladeEnd? slot_OnAnimEvent_BladeEnd;
    internal OnAnimEvent_PlaySFX? slot_OnAnimEvent_PlaySFX;
    internal OnAnimEvent_PlayVFX? slot_OnAnimEvent_PlayVFX;
    internal OnAnimEvent_FootStep? slot_OnAnimEvent_FootStep;
    internal OnAnimEvent_Command? slot_OnAnimEvent_Command;
    internal OnAnimEvent_CameraShake? slot_OnAnimEvent_CameraShake;
    internal OnAnimEvent_CameraZoom? slot_OnAnimEvent_CameraZoom;
    internal OnAnimEvent_SetLayer? slot_OnAnimEvent_SetLayer;
    internal OnAnimEvent_StopVFX? slot_OnAnimEvent_StopVFX;

    /// <summary>
    /// Drops the callbacks only: the target stays, and the handles that scripts hold are not
    /// disposed. A new slot has to be added here too, or its listeners outlive the clearing.
    /// </summary>
    public void ClearAllSigSlots()
    {
        (slot_OnAnimEvent_ActionBegin, slot_OnAnimEvent_ActionEnd, slot_OnAnimEvent_AnimEnd) = (null, null, null);
        (slot_OnAnimEvent_Missile, slot_OnAnimEvent_Hit) = (null, null);
        (slot_OnAnimEvent_BladeBegin, slot_OnAnimEvent_BladeEnd) = (null, null);
        (slot_OnAnimEvent_PlaySFX, slot_OnAnimEvent_PlayVFX, slot_OnAnimEvent_StopVFX) = (null, null, null);
        (slot_OnAnimEvent_FootStep, slot_OnAnimEvent_Command, slot_OnAnimEvent_SetLayer) = (null, null, null);
        (slot_OnAnimEvent_CameraShake, slot_OnAnimEvent_CameraZoom) = (null, null);
    }

    /// <summary>
    /// The record must keep its values until this returns, because they are read again for the
    /// target. Were it reset while listeners run, a Hit with index 7 would reach the target as 0.
    /// </summary>
    void Dispatch(AnimEvent e)
    {
        // An id without a case, such as Undefine, passes without any effect.
        switch (e.id)
        {
            case AnimEventId.ActionBegin:
                slot_OnAnimEvent_ActionBegin?.Invoke();
                // The target is looked up after the listeners have run; when it is null, they
                // alone get the event.
                target?.OnAnimEvent_ActionBegin();
                break;
            case AnimEventId.ActionEnd:
                slot_OnAnimEvent_ActionEnd?.Invoke();
                target?.OnAnimEvent_ActionEnd();
                break;
            case AnimEventId.AnimEnd:
                slot_OnAnimEvent_AnimEnd?.Invoke();
                target?.OnAnimEvent_AnimEnd();
                break;
            case AnimEventId.Hit:
                slot_OnAnimEvent_Hit?.Invoke(e.intValue);
                target?.OnAnimEvent_Hit(e.intValue);
                break;
            case AnimEventId.Missile:
                slot_OnAnimEvent_Missile?.Invoke(e.intValue);
                target?.OnAnimEvent_Missile(e.intValue);
                break;
            // The name travels in stringValue; the number, which Note got as 0, is not passed on.
            case AnimEventId.PlaySFX:
                slot_OnAnimEvent_PlaySFX?.Invoke(e.stringValue);
                target?.OnAnimEvent_PlaySFX(e.stringValue);
                break;
            case AnimEventId.PlayVFX:
                slot_OnAnimEvent_PlayVFX?.Invoke(e.stringValue);
                target?.OnAnimEvent_PlayVFX(e.stringValue);
                break;
            case AnimEventId.FootStep:
                slot_OnAnimEvent_FootStep?.Invoke();
                target?.OnAnimEvent_FootStep();
                break;
            case AnimEventId.Command:
                slot_OnAnimEvent_Command?.Invoke(e.stringValue);
                target?.OnAnimEvent_Command(e.stringValue);
                break;
            case AnimEventId.CameraShake:
                slot_OnAnimEvent_CameraShake?.Invoke(e.intValue);
                target?.OnAnimEvent_CameraShake(e.intValue);
                break;
            case AnimEventId.CameraZoom:
                slot_OnAnimEvent_CameraZoom?.Invoke(e.intValue);
                target?.OnAnimEvent_CameraZoom(e.intValue);
                break;
            // Uses both values of the record: "8 body/head" arrives here as 8 and "body/head".
            case AnimEventId.SetLayer:
                slot_OnAnimEvent_SetLayer?.Invoke(e.intValue, e.stringValue);
                target?.OnAnimEvent_SetLayer(e.intValue, e.stringValue);
                break;
            case AnimEventId.StopVFX:
                slot_OnAnimEvent_StopVFX?.Invoke(e.intValue);
                target?.OnAnimEvent_StopVFX(e.intValue);
                break;
        }
    }
}
