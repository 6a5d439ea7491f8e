using Engine;

namespace Morvek.Modules.Downloader;

/// <summary>Makes the platform's standard check.</summary>
public sealed class DownloadCertificateHandler : CertificateHandler;
