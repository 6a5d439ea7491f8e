using DarAdiva;
using Engine;

namespace PlumeGame;

/// <summary>What the marked moments of a model's animations do to the place: sounds, effects, and dust from its steps. Nobody fights here.</summary>
sealed class AnimationMoments(Transform model) : IAnimEventInterface
{
    public void OnAnimEvent_PlaySFX(string name) => Sounds.Play(name);
    public void OnAnimEvent_PlayVFX(string name) => Effects.Play(name, model.position);

    public void OnAnimEvent_FootStep()
    {
        if (!Ground.IsWet(model.position)) Effects.Play("Dust", model.position);
    }

    public void OnAnimEvent_ActionBegin() { }
    public void OnAnimEvent_ActionEnd() { }
    public void OnAnimEvent_AnimEnd() { }
    public void OnAnimEvent_Missile(int index) { }
    public void OnAnimEvent_Hit(int index) { }
    public void OnAnimEvent_Command(string cmd) { }
    public void OnAnimEvent_CameraShake(int shakeId) { }
    public void OnAnimEvent_CameraZoom(int zoomId) { }
    public void OnAnimEvent_SetLayer(int layerId, string path) { }
    public void OnAnimEvent_StopVFX(int index) { }
}
