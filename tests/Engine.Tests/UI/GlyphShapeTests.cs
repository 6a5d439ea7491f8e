using System;
using System.IO;
using System.IO.Compression;

namespace Engine.Tests;

public class GlyphShapeTests
{
    /// <summary>Its A is a box of 50 x 70 pixels, and its ⁿ is the same, half as large, higher, and further to the left.</summary>
    [Fact]
    public void A_letter_that_is_another_one_made_smaller_fills_its_room()
    {
        using var packed = new GZipStream(new MemoryStream(Convert.FromBase64String(
            "H4sIAAAAAAACA2NgZGBgYGdwYGBiMEjOTSxwOPcggYGBkQUoapOeU5lWyxy9Acj3APL1MlITUwyMBP4B2TVAbJYBFGCdwWQHZG8BYpWM3JIKNj6GJiD7BxDz5OQnJzLwMogD9TsA+Ry5"
            + "iRUFQLu4gewbQKzAALIbiB+4iDHF89t8ZWBmfgEUYXge9GwjnJZjYGCKYNoD5DID3QgBQD3MCv8tgDJ7gPJuTBFgk5ABM1iEmYEFSIMwE4osIwMj4xew7hTGOJANYHlmIBaB6hQB6tIA"
            + "0mxQ3Y4K9f//A/lg+v+B+80oNoL8yMiQAnUp0BxjQUXBFMYvTHv+ujAA9ckx6jBKMHUx8DMw/n/DqKMA1AIARTL7F3gBAAA=")), CompressionMode.Decompress);
        var file = new MemoryStream();
        packed.CopyTo(file);
        var outline = new FontOutline(file.ToArray());
        int letter = outline.Find('ⁿ');
        Assert.Equal(new RectInt(3, 30, 25, 35), outline.Measure(letter, 100));
        Assert.All(outline.Draw(letter, 100, 25, 35, false), static pixel => Assert.Equal(255, pixel));
    }
}
