/*
 * Parses the whole text in the constructor, so Meshes is complete once the object exists. The
 * lists of positions, normals and uvs run on through the file, while triangles go to the current
 * ObjMesh until an 'o' line or the end of the text hands it to Finish. Numbers and indices that
 * can't be read raise a fault with the current line.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Text;
using Engine;

namespace Content;

/// <summary>
/// A text of vertices and faces. Its space is right-handed: x is turned round, and with it the order of each triangle's corners.
/// </summary>
sealed class ObjFile
{
    readonly AssetSource _source;
    readonly List<Vector3> _positions = [], _normals = [];
    readonly List<Vector2> _uvs = [];
    /// <summary>
    /// _line is raised before a line is read, so faults count from 1. _smoothing holds until the
    /// next 's' line, even across objects.
    /// </summary>
    int _line, _smoothing;

    internal ObjFile(AssetSource source)
    {
        _source = source;
        // Takes the faces that come before the first 'o' line; if there are none, Finish drops it.
        var mesh = new ObjMesh(Path.GetFileNameWithoutExtension(source.Path));
        foreach (string line in Encoding.UTF8.GetString(source.ReadText()).Split('\n'))
        {
            _line++;
            // Splitting at white space also removes the '\r' of Windows line ends.
            string[] words = line.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0) continue;
            switch (words[0])
            {
                case "v": _positions.Add(ReadVector(words)); break;
                case "vn": _normals.Add(ReadVector(words)); break;
                case "vt": _uvs.Add(new Vector2(ReadNumber(words, 1), ReadNumber(words, 2))); break;
                case "s": _smoothing = ReadSmoothing(words); break;
                case "usemtl": mesh.SelectMaterial(string.Join(' ', words[1..])); break;
                case "o":
                    Finish(mesh);
                    mesh = new ObjMesh(string.Join(' ', words[1..]));
                    break;
                case "f":
                    ObjCorner[] corners = Array.ConvertAll(words[1..], ReadCorner);
                    foreach (var (a, b, c) in FaceTriangles.Divide(Array.ConvertAll(corners, static corner => corner.Position)))
                        mesh.AddTriangle(corners[c], corners[b], corners[a], _smoothing);
                    break;
            }
        }
        Finish(mesh);
        if (Meshes.Count == 0) throw source.Fault(_line, "the model has no faces");
    }

    internal List<ObjMesh> Meshes { get; } = [];

    void Finish(ObjMesh mesh)
    {
        if (mesh.IsEmpty) return;
        // ObjPacker and MeshSources refer to a mesh by its name, so two alike could not be told
        // apart.
        if (Meshes.Exists(other => other.Name == mesh.Name)) throw _source.Fault(_line, $"two objects are named '{mesh.Name}'");
        Meshes.Add(mesh);
    }

    /// <summary>"position/uv/normal", counted from 1, or from the end when negative.</summary>
    ObjCorner ReadCorner(string word)
    {
        string[] parts = word.Split('/');
        // -1 stands for a part that is absent or empty: "5//2" has a position and a normal, but no
        // uv.
        int uv = parts.Length > 1 && parts[1] != "" ? ReadIndex(parts[1], _uvs.Count) : -1;
        int normal = parts.Length > 2 && parts[2] != "" ? ReadIndex(parts[2], _normals.Count) : -1;
        return new ObjCorner(_positions[ReadIndex(parts[0], _positions.Count)], uv < 0 ? null : _uvs[uv], normal < 0 ? null : _normals[normal]);
    }

    int ReadIndex(string text, int count)
    {
        if (!int.TryParse(text, CultureInfo.InvariantCulture, out int index)) throw _source.Fault(_line, $"'{text}' is no number");
        // With 8 entries read so far, "3" becomes 2 and "-1" becomes 7; "0" becomes -1 and "9"
        // becomes 8, and both fail the range check below.
        index = index < 0 ? count + index : index - 1;
        return index >= 0 && index < count ? index : throw _source.Fault(_line, $"there is no entry {text} yet; the list has {count}");
    }

    int ReadSmoothing(string[] words)
    {
        if (words.Length < 2) throw _source.Fault(_line, "'s' needs the number of a group, or 'off'");
        // 'off', like other words that are no integer, gives 0: flat faces.
        return int.TryParse(words[1], out int group) ? group : 0;
    }

    Vector3 ReadVector(string[] words) => new(-ReadNumber(words, 1), ReadNumber(words, 2), ReadNumber(words, 3));

    float ReadNumber(string[] words, int index)
    {
        if (index >= words.Length) throw _source.Fault(_line, $"'{words[0]}' has no number {index}");
        // Neither "1,5", which would read as 15, nor "nan".
        if (float.TryParse(words[index], NumberStyles.Float, CultureInfo.InvariantCulture, out float number) && float.IsFinite(number)) return number;
        throw _source.Fault(_line, $"'{words[index]}' is no number such as 1.5");
    }
}

/// <summary>
/// ObjMesh.Build replaces a null Uv by zero and a null Normal by the sum of the face normals around
/// the point.
/// </summary>
readonly record struct ObjCorner(Vector3 Position, Vector2? Uv, Vector3? Normal);
