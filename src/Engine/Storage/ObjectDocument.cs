using System;

namespace Engine;

/// <summary>
/// The JSON text of a template, a scene or a data asset. Its objects are made first and filled afterwards,
/// so that two assets may refer to each other.
/// </summary>
sealed class ObjectDocument
{
    /// <summary>Any thread. Damaged text throws a <see cref="DocumentException"/> that names the source.</summary>
    internal static ObjectDocument Parse(ReadOnlyMemory<byte> json, string source) => throw new NotImplementedException();

    /// <summary>The id that other documents refer to.</summary>
    internal string Id => throw new NotImplementedException();

    /// <summary>The root of a tree that stands in no scene and never wakes.</summary>
    internal GameObject CreateTemplate() => throw new NotImplementedException();

    internal DataAsset CreateData() => throw new NotImplementedException();

    /// <summary>Reads the stored fields of what was created, and runs the after-load hooks.</summary>
    internal void Fill(IAssetResolver assets) => throw new NotImplementedException();
}

sealed class DocumentException(string message, Exception? cause = null) : Exception(message, cause);
