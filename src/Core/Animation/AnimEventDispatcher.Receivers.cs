/*
 * Turns calls from animation clips into records that wait in m_eventQueue. The receivers pass an
 * event id and its arguments to Note, which draws a record from the pool, fills it and queues it.
 * No listener is called here; that is the work of Dispatch.
 */
using System.Globalization;

namespace DarAdiva;

// Animation clips call these by their names.
partial class AnimEventDispatcher
{
    public void OnActionBegin() => Note(AnimEventId.ActionBegin);
    public void OnActionEnd() => Note(AnimEventId.ActionEnd);
    public void OnAnimEnd() => Note(AnimEventId.AnimEnd);
    public void OnHit(int index) => Note(AnimEventId.Hit, index);
    public void OnMissile(int index) => Note(AnimEventId.Missile, index);
    public void OnPlaySFX(string name) => Note(AnimEventId.PlaySFX, 0, name);
    public void OnPlayVFX(string name) => Note(AnimEventId.PlayVFX, 0, name);
    public void OnStopVFX(int index) => Note(AnimEventId.StopVFX, index);
    public void OnFootStep() => Note(AnimEventId.FootStep);
    public void OnCommand(string cmd) => Note(AnimEventId.Command, 0, cmd);
    public void OnCameraShake(int shakeId) => Note(AnimEventId.CameraShake, shakeId);
    public void OnCameraZoom(int zoomId) => Note(AnimEventId.CameraZoom, zoomId);

    /// <param name="info">A layer's number and the path of an object, as in "8 body/head".</param>
    public void OnSetLayer(string info)
    {
        if (target == null || string.IsNullOrEmpty(info)) return;
        string[] parts = info.Split(' ');
        // Text without a space or without a number in front is dropped silently, and whatever
        // follows a second space is ignored.
        if (parts.Length >= 2 && int.TryParse(parts[0], NumberStyles.Integer, CultureInfo.InvariantCulture, out int layer))
            Note(AnimEventId.SetLayer, layer, parts[1]);
    }

    void Note(AnimEventId id, int number = 0, string text = "")
    {
        // Without a target the event is lost to script listeners too, as it is when the pool gives
        // no record.
        if (target == null || AnimEventPool.Create() is not { } e) return;
        (e.id, e.intValue, e.stringValue) = (id, number, text);
        m_eventQueue.Add(e);
    }
}
