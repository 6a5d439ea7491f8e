/*
 * Checks that a signed list of digests counts only if the installed package holds the same key.
 * The constructor makes a key, a list with the SHA-256 of one piece of code and a signature over
 * the exact bytes of that list, and a hook serves all three from memory. Hook and digests are
 * static, so Reload has to follow each change of the hook or the package.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Security.Cryptography;
using System.Text;
using Morvek.Base;

public sealed class SignedDigestTests : IDisposable
{
    static readonly byte[] s_code = "code"u8.ToArray();

    readonly RSA _key = RSA.Create(2048);
    readonly Dictionary<string, byte[]> _files;

    public SignedDigestTests()
    {
        byte[] list = Encoding.UTF8.GetBytes($$"""{"a": "{{Convert.ToHexStringLower(SHA256.HashData(s_code))}}"}""");
        _files = new()
        {
            [SignedDigests.KeyFile] = Encoding.ASCII.GetBytes(_key.ExportSubjectPublicKeyInfoPem()),
            [SignedDigests.ListFile] = list,
            [SignedDigests.SignatureFile] = _key.SignData(list, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1),
        };
        // A length of -1 with no stream tells the loader that there is no such file.
        StreamingAssetsLoader.SetFindPackageFileHook(path => _files.TryGetValue(path, out byte[]? file) ? (file.Length, new MemoryStream(file)) : (-1, null));
        SignedDigests.Reload();
    }

    public void Dispose()
    {
        StreamingAssetsLoader.SetFindPackageFileHook(null);
        SignedDigests.Reload();
        _key.Dispose();
    }

    [Fact]
    public void Whoever_makes_the_data_package_may_sign_only_with_the_installed_key()
    {
        using (new PackageFixture(("assets/x", "")))
        {
            Assert.False(SignedDigests.IsTrusted("a", s_code));
        }
        SignedDigests.Reload();
        using (new PackageFixture(($"assets/{SignedDigests.KeyFile}", _key.ExportSubjectPublicKeyInfoPem())))
        {
            Assert.True(SignedDigests.IsTrusted("a", s_code));
            // The code is the same as for "a", but the list has no entry "b": a digest counts for
            // its own name only.
            Assert.False(SignedDigests.IsTrusted("b", s_code));
        }
    }
}
