using System;
using System.Net.Http;
using System.Net.Security;
using System.Net.Sockets;
using System.Runtime.CompilerServices;
using System.Threading;
using System.Threading.Tasks;

namespace Engine;

/// <summary>The platform's HTTP client, with the host names of the profile. Any thread.</summary>
public static class WebConnections
{
    static readonly HttpClient s_standard = Create(null);

    /// <summary>Requests whose certificates are checked in their own way never use a connection that others checked.</summary>
    static readonly ConditionalWeakTable<CertificateHandler, HttpClient> s_own = [];

    internal static async Task<WebAnswer> Send(HttpRequestMessage message, CertificateHandler? certificates, CancellationToken token)
    {
        var client = certificates is null or { IsStandard: true } ? s_standard : s_own.GetValue(certificates, Create);
        var response = await client.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, token).ConfigureAwait(false);
        var body = await response.Content.ReadAsStreamAsync(token).ConfigureAwait(false);
        var answer = new WebAnswer((int)response.StatusCode, response.ReasonPhrase ?? "", body, response.Content.Headers.ContentLength ?? -1, response);
        foreach (var (name, values) in response.Headers) answer.Headers[name] = string.Join(", ", values);
        foreach (var (name, values) in response.Content.Headers) answer.Headers[name] = string.Join(", ", values);
        return answer;
    }

    /// <summary>For web sockets, which begin as a request, and for threads that wait for their answers themselves. It never gives up on its own.</summary>
    public static HttpClient Client => s_standard;

    static HttpClient Create(CertificateHandler? certificates)
    {
        var handler = new SocketsHttpHandler
        {
            ConnectCallback = Connect, UseProxy = false, UseCookies = false, PooledConnectionLifetime = TimeSpan.FromMinutes(5),
        };
        handler.SslOptions.RemoteCertificateValidationCallback = certificates != null
            ? (_, certificate, chain, errors) => certificates.Validate(certificate, chain, errors)
            : static (sender, certificate, chain, errors) =>
                WebRequest.certificateCheck?.Invoke(sender, certificate, chain, errors) ?? errors == SslPolicyErrors.None;
        return new HttpClient(handler) { Timeout = Timeout.InfiniteTimeSpan };
    }

    static async ValueTask<System.IO.Stream> Connect(SocketsHttpConnectionContext context, CancellationToken token)
    {
        if (Application.internetReachability == NetworkReachability.NotReachable) throw new SocketException((int)SocketError.NetworkUnreachable);
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            var (host, port) = HostNames.Resolve(context.DnsEndPoint.Host, context.DnsEndPoint.Port);
            await socket.ConnectAsync(host, port, token).ConfigureAwait(false);
            return new NetworkStream(socket, ownsSocket: true);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
