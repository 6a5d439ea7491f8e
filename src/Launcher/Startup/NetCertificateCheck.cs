using System.Net;
using System.Net.Security;
using System.Security.Cryptography.X509Certificates;
using Morvek.Base;

namespace Networking;

/// <summary>Connections that use the platform's own settings take only certificates without any reported fault.</summary>
public static class NetCertificateCheck
{
    public static void Setup() => Utils.PCall(static () => ServicePointManager.ServerCertificateValidationCallback = DoCheck);

    public static bool DoCheck(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors sslPolicyErrors) => sslPolicyErrors == SslPolicyErrors.None;
}
