using System.Net.Security;
using System.Security.Cryptography.X509Certificates;
using Engine;
using Morvek.Base;

namespace Networking;

/// <summary>Requests without a check of their own take only certificates without any reported fault.</summary>
public static class NetCertificateCheck
{
    public static void Setup() => Utils.PCall(static () => WebRequest.certificateCheck = DoCheck);

    public static bool DoCheck(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors sslPolicyErrors) =>
        sslPolicyErrors == SslPolicyErrors.None;
}
