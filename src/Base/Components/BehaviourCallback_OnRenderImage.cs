/*
 * Passes both textures of the engine's image callback straight to listeners and copies nothing
 * itself.
 */
using Engine;

namespace Morvek.Base;

/// <summary>A listener must fill the destination.</summary>
public class BehaviourCallback_OnRenderImage : Behaviour
{
    [NotStored] public BetterEvent<RenderTexture, RenderTexture> onRenderImage;

    void OnRenderImage(RenderTexture source, RenderTexture destination) => onRenderImage.Invoke(source, destination);
}
