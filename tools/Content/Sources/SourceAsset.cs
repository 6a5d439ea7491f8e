namespace Content;

/// <summary>A source file with its sidecar.</summary>
sealed record SourceAsset(string Path, string File, string SidecarFile, Sidecar Sidecar)
{
    internal string Id => Sidecar.Id;

    /// <summary>The file itself, or the one of the system package that the sidecar names in its place.</summary>
    internal string DataFile
    {
        get
        {
            if (System.IO.File.Exists(File)) return File;
            if (!Sidecar.Options.TryGetProperty("file", out var file))
                throw new ContentException(SidecarFile, 1, "the source file is missing; give this file its new name, or delete it too");
            if (System.IO.File.Exists(file.GetString())) return file.GetString()!;
            throw new ContentException(SidecarFile, 1, $"{file} is missing; install the package {Sidecar.Options.GetProperty("package")}");
        }
    }
}
