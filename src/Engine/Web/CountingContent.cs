using System;
using System.IO;
using System.Net;
using System.Net.Http;
using System.Threading.Tasks;

namespace Engine;

/// <summary>A body that tells how much of it went out.</summary>
sealed class CountingContent : HttpContent
{
    const int PartSize = 1 << 14;

    readonly byte[] _data;
    readonly Action<long> _report;

    internal CountingContent(UploadHandler upload, Action<long> report)
    {
        (_data, _report) = (upload.data, report);
        Headers.TryAddWithoutValidation("Content-Type", upload.contentType);
    }

    protected override async Task SerializeToStreamAsync(Stream stream, TransportContext? context)
    {
        for (int start = 0; start < _data.Length; start += PartSize)
        {
            int count = Math.Min(PartSize, _data.Length - start);
            await stream.WriteAsync(_data.AsMemory(start, count)).ConfigureAwait(false);
            _report(start + count);
        }
    }

    protected override bool TryComputeLength(out long length)
    {
        length = _data.Length;
        return true;
    }
}
