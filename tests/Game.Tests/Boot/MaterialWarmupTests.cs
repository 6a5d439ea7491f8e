/*
 * Warms up a list of materials with some repeated, and counts the camera's renders to show that
 * repeats are skipped and the rest is drawn in batches.
 */
using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Game.Tests.Boot;

public class MaterialWarmupTests
{
    [Fact]
    public void Materials_are_drawn_once_each_in_batches_of_64()
    {
        TestHost.Get();
        MaterialWarmupHelper helper = MaterialWarmupHelper.Create()!;
        int pictures = 0;
        void Count(Camera _) => pictures++;
        Shader shader = Shader.Find("Unlit")!;
        List<MaterialWarmupHelper.RendererInfo> infos =
            [.. Enumerable.Range(0, 120).Select(_ => new MaterialWarmupHelper.RendererInfo(new Material(shader), true, 0, 0, 0, -1))];
        infos.AddRange(infos[..10]);
        Camera.onPostRender += Count;
        try
        {
            // The list has 130 entries but 120 different materials: 64 in the first picture and 56
            // in the second.
            Assert.Equal((120, 2), (helper.Draw(infos), pictures));
            Assert.All(helper.GetComponentsInChildren<MeshRenderer>(true), static quad => Assert.True(!quad.enabled && quad.sharedMaterial == null));
        }
        finally
        {
            // The event is static, so the handler must go even when an assertion fails.
            Camera.onPostRender -= Count;
            MaterialWarmupHelper.Destroy();
        }
    }
}
