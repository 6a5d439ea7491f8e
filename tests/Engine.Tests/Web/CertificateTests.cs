/*
 * Runs a small TLS server with a self-signed certificate on this machine and sends it requests
 * with different certificate handlers. The constructor starts listening before Serve accepts in
 * the background, and the test reads the chosen port from the listener. Serve takes one client at
 * a time until Dispose closes the listener.
 */
using System;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Threading;
using System.Threading.Tasks;

namespace Engine.Tests;

public sealed class CertificateTests : IDisposable
{
    /// <summary>
    /// Port 0 lets the system pick a free one, which is known after Start.
    /// </summary>
    readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    readonly X509Certificate2 _certificate = MakeCertificate();

    public CertificateTests()
    {
        _listener.Start();
        Task.Run(Serve);
    }

    public void Dispose() => _listener.Dispose();

    [Fact]
    public void Unknown_server_is_refused_unless_the_requests_own_handler_knows_it()
    {
        string url = $"https://localhost:{((IPEndPoint)_listener.LocalEndpoint).Port}/";

        foreach (var handler in new CertificateHandler?[] { null, new(), new KnownServer(_certificate), new KnownServer(null) })
        {
            using var request = WebRequest.Get(url);
            request.certificateHandler = handler;
            request.Send();
            while (!request.isDone) Thread.Yield();
            // Neither a missing handler, nor the plain one, nor a KnownServer without a
            // certificate gets an answer.
            Assert.Equal(handler is KnownServer { Known: not null } ? "ok" : "", request.downloadHandler!.text);
            Assert.Equal(request.result == WebRequestResult.Success, string.IsNullOrEmpty(request.error));
        }
    }

    async Task Serve()
    {
        while (true)
        {
            using var client = await _listener.AcceptTcpClientAsync();
            // A client that refuses the certificate breaks off here. The catch then goes on to the
            // next client as long as the listener is bound.
            try
            {
                using var stream = new SslStream(client.GetStream());
                await stream.AuthenticateAsServerAsync(_certificate);
                await stream.ReadAtLeastAsync(new byte[100], 1);
                await stream.WriteAsync("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 2\r\n\r\nok"u8.ToArray());
            }
            catch (Exception) when (_listener.Server.IsBound) { }
        }
    }

    static X509Certificate2 MakeCertificate()
    {
        using var key = RSA.Create(2048);
        var request = new CertificateRequest("CN=localhost", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        return request.CreateSelfSigned(DateTimeOffset.Now.AddDays(-1), DateTimeOffset.Now.AddDays(1));
    }

    sealed class KnownServer(X509Certificate2? known) : CertificateHandler
    {
        internal X509Certificate2? Known => known;

        /// <summary>
        /// Equality with the known certificate decides alone; a self-signed one brings policy
        /// errors along in any case.
        /// </summary>
        protected internal override bool Validate(X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) =>
            known != null && known.Equals(certificate);
    }
}
