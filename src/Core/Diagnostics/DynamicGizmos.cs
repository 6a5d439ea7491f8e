/*
 * Keeps a list of debug shapes and draws them again on each pass until their time runs out. The
 * Draw methods pack their arguments into a DrawCmdPOD and pass it to Add, which stores it with the
 * colour and matrix of that moment and the time at which it ends. OnDebugDraw then draws the whole
 * list through DebugDraw and drops what has expired. The PixelToWorld methods stand apart from the
 * list and help to size shapes by pixels.
 */
using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Shapes for developers that stay for a while: each is drawn once at least, then until its time is over.</summary>
public sealed class DynamicGizmos : BehaviourSingleton<DynamicGizmos>
{
    /// <summary>
    /// The answer of PixelToWorld when there is no camera to measure with.
    /// </summary>
    const float NoDistance = 0.1f;

    /// <summary>
    /// In the order of adding, which OnDebugDraw keeps when it removes shapes.
    /// </summary>
    readonly List<DrawCmd> _cmdList = [];

    /// <summary>The colour of shapes that are drawn from now on.</summary>
    public Color color { get => DebugDraw.color; set => DebugDraw.color = value; }
    /// <summary>The transform of shapes that are drawn from now on.</summary>
    public Matrix4x4 matrix { get => DebugDraw.matrix; set => DebugDraw.matrix = value; }

    /// <summary>The number of shapes that are drawn at present.</summary>
    public int count => _cmdList.Count;

    public void DrawCube(Vector3 center, Vector3 size, int timeoutMS) => Add(DrawCmdPOD.Type.Cube, new DrawCmdPOD { cube = (center, size) }, timeoutMS);
    public void DrawWireCube(Vector3 center, Vector3 size, int timeoutMS) =>
        Add(DrawCmdPOD.Type.Cube, new DrawCmdPOD { cube = (center, size) }, timeoutMS, true);
    public void DrawSphere(Vector3 center, float radius, int timeoutMS) => Add(DrawCmdPOD.Type.Sphere, new DrawCmdPOD { sphere = (center, radius) }, timeoutMS);
    public void DrawWireSphere(Vector3 center, float radius, int timeoutMS) =>
        Add(DrawCmdPOD.Type.Sphere, new DrawCmdPOD { sphere = (center, radius) }, timeoutMS, true);

    public void DrawFrustum(Vector3 center, float fov, float maxRange, float minRange, float aspect, int timeoutMS) =>
        Add(DrawCmdPOD.Type.Frustum, new DrawCmdPOD { frustum = (center, fov, maxRange, minRange, aspect) }, timeoutMS);

    /// <summary>
    /// The direction is taken over as the ray holds it, whereas the overload below normalizes its
    /// own, so the length of a vector passed there is lost.
    /// </summary>
    public void DrawRay(Ray ray, int timeoutMS) => Add(DrawCmdPOD.Type.Ray, new DrawCmdPOD { ray = (ray.origin, ray.direction) }, timeoutMS);
    public void DrawRay(Vector3 from, Vector3 direction, int timeoutMS) =>
        Add(DrawCmdPOD.Type.Ray, new DrawCmdPOD { ray = (from, direction.normalized) }, timeoutMS);
    public void DrawLine(Vector3 from, Vector3 to, int timeoutMS) => Add(DrawCmdPOD.Type.Line, new DrawCmdPOD { line = (from, to) }, timeoutMS);

    /// <summary>How long some pixels are in the world, at the depth of a position.</summary>
    public static float PixelToWorld(Vector3 position, float pixel, Camera? camera)
    {
        // The overload without a camera also ends here when there is no main camera.
        if (camera == null) return NoDistance;
        // A camera looks along its negative z.
        float depth = -camera.worldToCameraMatrix.MultiplyPoint(position).z;
        // Both points lie at the same depth and differ only by the pixels along x, so their
        // distance is the wanted length. Under a perspective camera it grows with the depth.
        return Vector3.Distance(camera.ScreenToWorldPoint(new Vector3(0, 0, depth)), camera.ScreenToWorldPoint(new Vector3(pixel, 0, depth)));
    }

    public static float PixelToWorld(Vector3 position, float pixel) => PixelToWorld(position, pixel, Camera.main);

    void Add(DrawCmdPOD.Type type, in DrawCmdPOD common, int timeoutMS, bool wireframe = false)
    {
        // While the component is disabled, shapes are dropped rather than kept for later. The sum
        // is a long because an int could overflow: 1000 ticks plus a timeout of int.MaxValue would
        // turn negative, and the shape would go after one pass.
        if (enabled) _cmdList.Add(new DrawCmd(type, common, color, matrix, wireframe, (long)Utils.GetSystemTicksMS() + timeoutMS));
    }

    void OnDebugDraw()
    {
        // One reading of the clock serves the whole pass, so shapes with the same end go together.
        int now = Utils.GetSystemTicksMS(), kept = 0;
        // The span looks straight into the list's storage, so nothing may be added to or removed
        // from the list until the loop is over.
        Span<DrawCmd> commands = CollectionsMarshal.AsSpan(_cmdList);
        foreach (ref DrawCmd command in commands)
        {
            // Drawing comes before the check of time, so even a timeout of 0 shows the shape once.
            command.Draw();
            // Moves the shapes that stay to the front, in place. kept never passes the shape at
            // hand, so none is overwritten before it is drawn. If the second of three has expired,
            // the third moves to index 1, kept ends at 2, and one entry is cut off the end.
            if (now < command.timeout) commands[kept++] = command;
        }
        _cmdList.RemoveRange(kept, _cmdList.Count - kept);
    }

    /// <summary>The data of a shape; all kinds share the same bytes.</summary>
    [StructLayout(LayoutKind.Explicit)]
    struct DrawCmdPOD
    {
        internal enum Type { Cube = 0, Sphere = 1, Frustum = 2, Ray = 3, Line = 4 }

        /// <summary>
        /// Just the field that belongs to the command's Type may be read; another would show the
        /// same bytes as different numbers. Fields laid over each other like this must hold plain
        /// values, as the runtime refuses a reference that overlaps other data.
        /// </summary>
        [FieldOffset(0)] internal (Vector3 center, Vector3 size) cube;
        [FieldOffset(0)] internal (Vector3 center, float radius) sphere;
        [FieldOffset(0)] internal (Vector3 center, float fov, float maxRange, float minRange, float aspect) frustum;
        [FieldOffset(0)] internal (Vector3 origin, Vector3 direction) ray;
        [FieldOffset(0)] internal (Vector3 from, Vector3 to) line;
    }

    /// <summary>
    /// A copy of all that drawing needs, so later changes of colour or matrix leave shapes already
    /// added as they are.
    /// </summary>
    readonly record struct DrawCmd(DrawCmdPOD.Type type, DrawCmdPOD common, Color color, Matrix4x4 matrix, bool wireframe, long timeout)
    {
        internal void Draw()
        {
            (DebugDraw.color, DebugDraw.matrix) = (color, matrix);
            switch (type)
            {
                // The wireframe cases stand before the plain ones, which would take the wire
                // shapes too. Frustums, rays and lines have one form and ignore the flag.
                case DrawCmdPOD.Type.Cube when wireframe: DebugDraw.WireCube(common.cube.center, common.cube.size); break;
                case DrawCmdPOD.Type.Cube: DebugDraw.Cube(common.cube.center, common.cube.size); break;
                case DrawCmdPOD.Type.Sphere when wireframe: DebugDraw.WireSphere(common.sphere.center, common.sphere.radius); break;
                case DrawCmdPOD.Type.Sphere: DebugDraw.Sphere(common.sphere.center, common.sphere.radius); break;
                case DrawCmdPOD.Type.Frustum:
                    DebugDraw.Frustum(common.frustum.center, common.frustum.fov, common.frustum.maxRange, common.frustum.minRange, common.frustum.aspect);
                    break;
                case DrawCmdPOD.Type.Ray: DebugDraw.Ray(common.ray.origin, common.ray.direction); break;
                case DrawCmdPOD.Type.Line: DebugDraw.Line(common.line.from, common.line.to); break;
            }
        }
    }
}
