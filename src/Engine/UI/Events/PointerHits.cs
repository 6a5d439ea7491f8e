using System.Collections.Generic;

namespace Engine;

/// <summary>Looks up which graphics lie under a point of the window, in the opposite order of that in which they are drawn.</summary>
static class PointerHits
{
    static readonly MaskCut s_mask = new();

    internal static void Find(Vector2 point, List<GameObject> hits)
    {
        List<Canvas> canvases = Scratch<Canvas>.Rent();
        CanvasOrder.FindOverlays(canvases);
        AddFrom(canvases, new Ray(new Vector3(point.x, point.y, -UiOverlay.Depth), Vector3.forward), 2 * UiOverlay.Depth, hits);

        List<Camera> cameras = CameraRendering.Sort();
        for (int i = cameras.Count - 1; i >= 0; i--)
        {
            Camera camera = cameras[i];
            if (camera.targetTexture is not null) continue;
            CanvasOrder.Find(camera, canvases);
            canvases.RemoveAll(canvas => canvas.worldCamera != null && !ReferenceEquals(canvas.worldCamera, camera));
            Ray ray = camera.ScreenPointToRay(point);
            float slant = Vector3.Dot(ray.direction, camera.transform.forward);
            AddFrom(canvases, ray, (camera.farClipPlane - camera.nearClipPlane) / slant, hits);
            // This camera clears the picture: what earlier cameras drew cannot be seen.
            if (camera.clearFlags < CameraClearFlags.Depth) break;
        }
        Scratch<Canvas>.Return(canvases);
    }

    static void AddFrom(List<Canvas> canvases, in Ray ray, float reach, List<GameObject> hits)
    {
        for (int i = canvases.Count - 1; i >= 0; i--)
        {
            List<Graphic> graphics = GraphicRegistry.Find(canvases[i]);
            for (int j = graphics.Count - 1; j >= 0; j--)
            {
                Graphic graphic = graphics[j];
                if (graphic.raycastTarget && Meets(ray, reach, graphic) && !hits.Contains(graphic.gameObject)) hits.Add(graphic.gameObject);
            }
        }
    }

    /// <summary>The sides of the rectangle, as they lie in the world, say where it is: so it may be turned, mirrored or flat.</summary>
    static bool Meets(in Ray ray, float reach, Graphic graphic)
    {
        Matrix4x4 pose = graphic.transform.localToWorldMatrix;
        Vector3 right = pose.MultiplyVector(Vector3.right), up = pose.MultiplyVector(Vector3.up), facing = Vector3.Cross(right, up);
        float along = Vector3.Dot(ray.direction, facing);
        if (along == 0) return false;
        float distance = Vector3.Dot(pose.position - ray.origin, facing) / along;
        if (distance < 0 || distance > reach) return false;
        Vector3 place = ray.origin + ray.direction * distance, inside = place - pose.position;
        var local = new Vector2(Vector3.Dot(Vector3.Cross(inside, up), facing), Vector3.Dot(Vector3.Cross(right, inside), facing)) / facing.sqrMagnitude;
        if (!graphic.rectTransform.rect.Contains(local)) return false;
        s_mask.Take(graphic.Mask);
        return s_mask.Contains(place);
    }
}
