using System;

namespace Engine;

public sealed partial class Camera
{
    /// <summary>Draws one picture now, also when the camera is disabled.</summary>
    public void Render() => Render(null, "");

    /// <summary>Draws only what has the shader's own value of the tag, with the shader in place of the materials' own.</summary>
    public void RenderWithShader(Shader shader, string tag)
    {
        if (shader != null) Render(shader, tag);
    }

    /// <summary>
    /// The steps of one picture. Callbacks that fail are logged and the picture goes on; matrices are read after the first
    /// ones, so that what those move is seen.
    /// </summary>
    void Render(Shader? replacement, string tag)
    {
        if (IsDestroyed || targetTexture is { IsDestroyed: true }) return;
        var picture = Picture.Take();
        var active = RenderTexture.active;
        try
        {
            RenderPipeline.RaiseBeginCamera(this);
            Raise(onPreCull);
            Tell(Callback.OnPreCull);
            if (replacement is not null) picture.Replace(replacement, tag);
            var images = ImageSteps.Find(gameObject);
            var target = images.Count == 0 ? targetTexture : images.Source(this);
            picture.SetView(worldToCameraMatrix, projectionMatrix, transform.position, target);
            picture.Cull(this);
            Tell(Callback.OnPreRender);
            RenderTexture.active = target;
            picture.Collect();
            picture.Build();
            picture.Draw(this);
            Tell(Callback.OnPostRender);
            Raise(onPostRender);
            images.Run(targetTexture);
            RenderPipeline.RaiseEndCamera(this);
        }
        finally
        {
            RenderTexture.active = active;
            picture.Return();
        }
    }

    void Raise(Action<Camera>? listeners)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener(this);
            }
            catch (Exception failure)
            {
                Debug.LogException(failure);
            }
        }
    }

    void Tell(Callback callback)
    {
        for (int i = 0; i < gameObject.Components.Length; i++)
            if (gameObject.Components[i].TakesPart) gameObject.Components[i].Call(callback);
    }
}
