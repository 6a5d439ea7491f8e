using System;
using System.IO;
using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Runtime.Loader;

namespace Engine;

/// <summary>Brings code into the running program that was not compiled with it.</summary>
public static class CodeRuntime
{
    public const int Success = 0, BadImage = 1;

    /// <summary>Checks bytes that complete a compiled module; nothing has to be loaded here. Any thread.</summary>
    /// <returns>0 when they are a module.</returns>
    public static int LoadMetadata(ReadOnlyMemory<byte> image) => TryReadIdentity(image, out _) ? Success : BadImage;

    /// <summary>
    /// Makes the module part of the program: look-ups by name and modules loaded later find it. What it refers to must be there first.
    /// Null, with a log entry, when it is refused.
    /// </summary>
    public static Assembly? LoadModule(ReadOnlyMemory<byte> image, ReadOnlyMemory<byte> symbols = default)
    {
        if (!TryReadIdentity(image, out var identity))
        {
            Debug.LogError("A code module was refused: its bytes are no module.");
            return null;
        }
        try
        {
            using var code = new MemoryStream(image.ToArray());
            using var lines = symbols.IsEmpty ? null : new MemoryStream(symbols.ToArray());
            var module = AssemblyLoadContext.Default.LoadFromStream(code, lines);
            // The platform takes a file of the same name beside the program in place of the bytes, and does not tell.
            if (module.Location == "" && module.ManifestModule.ModuleVersionId == identity) return module;
            Debug.LogError($"The code module '{module.GetName().Name}' was refused: the program holds another of that name at '{module.Location}'.");
        }
        catch (Exception failure) when (failure is IOException or BadImageFormatException)
        {
            Debug.LogError($"A code module was refused: {failure.Message}");
        }
        return null;
    }

    static unsafe bool TryReadIdentity(ReadOnlyMemory<byte> image, out Guid identity)
    {
        identity = default;
        try
        {
            using var pin = image.Pin();
            using var reader = new PEReader((byte*)pin.Pointer, image.Length);
            if (!reader.HasMetadata) return false;
            var metadata = reader.GetMetadataReader();
            identity = metadata.GetGuid(metadata.GetModuleDefinition().Mvid);
            return metadata.IsAssembly;
        }
        catch (BadImageFormatException)
        {
            return false;
        }
    }
}
