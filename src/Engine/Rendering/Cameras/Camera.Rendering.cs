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
    /// The steps of one picture. Callbacks that fail are logged and the picture goes on; the matrices are read after the
    /// first of them, so that what those move is seen.
    /// </summary>
    void Render(Shader? replacement, string tag)
    {
        if (IsDestroyed || targetTexture is { IsDestroyed: true }) return;
        var picture = Picture.Take();
        var active = RenderTexture.active;
        try
        {
            RenderPipeline.BeginCamera(this);
            Listeners.Call(onPreCull, this);
            Tell(Callback.OnPreCull);

            var images = new ImageSteps(this);
            RenderTexture.active = images.DrawTarget;
            if (replacement is not null) picture.Replace(replacement, tag);
            picture.SetView(worldToCameraMatrix, projectionMatrix, transform.position, images.DrawTarget);
            picture.Cull(this);
            Tell(Callback.OnPreRender);

            picture.Collect();
            picture.Build();
            picture.Clear(clearFlags, backgroundColor);
            picture.Draw();
            Tell(Callback.OnPostRender);
            Listeners.Call(onPostRender, this);

            images.Run();
            RenderPipeline.EndCamera(this);
        }
        finally
        {
            RenderTexture.active = active;
            picture.Return();
        }
    }

    void Tell(Callback callback)
    {
        for (int i = 0; i < gameObject.Components.Length; i++)
            if (gameObject.Components[i].TakesPart) gameObject.Components[i].Call(callback);
    }
}
