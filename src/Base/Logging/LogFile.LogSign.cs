namespace Morvek.Base;

partial class LogFile
{
    /// <summary>Says at the end of every entry which build wrote it.</summary>
    public struct LogSign
    {
        public string? platform;
        public string? version;
        public string? location;
        public string? uuid;
    }
}
