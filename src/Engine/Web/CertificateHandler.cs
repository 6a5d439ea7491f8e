using System;
using System.Net.Security;
using System.Security.Cryptography.X509Certificates;

namespace Engine;

/// <summary>
/// Decides whether the server of a web request is trusted: the platform's standard check of chain and host name, unless a subclass adds to it.
/// </summary>
public class CertificateHandler : IDisposable
{
    /// <summary>Any thread.</summary>
    protected internal virtual bool Validate(X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) => errors == SslPolicyErrors.None;

    /// <summary>Requests with the standard check share their connections.</summary>
    internal bool IsStandard => new Func<X509Certificate?, X509Chain?, SslPolicyErrors, bool>(Validate).Method.DeclaringType == typeof(CertificateHandler);

    public virtual void Dispose() => GC.SuppressFinalize(this);
}
