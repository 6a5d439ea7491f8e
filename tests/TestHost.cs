using Engine;

/// <summary>The one host of a test project, made by the first test that asks; it lives as long as the process.</summary>
static class TestHost
{
    static HeadlessHost? s_host;

    public static HeadlessHost Get()
    {
        if (s_host != null) return s_host;
        s_host = new HeadlessHost();
        s_host.Start();
        return s_host;
    }
}
