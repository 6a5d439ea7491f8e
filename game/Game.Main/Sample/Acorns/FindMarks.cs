using Engine;
using ZUVovadar;

namespace PlumeGame;

/// <summary>A number on an acorn that rises from each find.</summary>
static class FindMarks
{
    const string Template = "Models/Acorn/FindMarks";
    /// <summary>In the font of these marks the grave accent is the picture of an acorn.</summary>
    const string One = "`+1";
    const float Seconds = 1.4f, Size = 0.42f;

    /// <summary>The marks face the camera, which never turns.</summary>
    internal static GOU_BatchedFlutteringTextRenderer? Begin(Quaternion view)
    {
        if (Models.Take(Template)?.GetComponent<GOU_BatchedFlutteringTextRenderer>() is not { } marks) return null;
        marks.transform.SetPositionAndRotation(Vector3.zero, view);
        marks.transform.localScale = Vector3.one * Size;
        marks.Warmup();
        return marks;
    }

    internal static unsafe void Raise(this GOU_BatchedFlutteringTextRenderer marks, Vector3 from)
    {
        if (!TextBytesCache.TryGet(1, out TextBytesCache.RawData text, sweep: true).found)
        {
            text = TextBytesCache.RawData.Malloc();
            text.block->text = new FixedText32(One);
            TextBytesCache.Add(1, ref text);
        }
        marks.AddText(&text.block->text, marks.transform.InverseTransformPoint(from), Seconds, 0, default, 1, &text.block->refcount);
    }
}
