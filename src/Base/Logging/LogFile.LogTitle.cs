namespace Morvek.Base;

partial class LogFile
{
    /// <summary>A thread's current title, printed in front of its entries.</summary>
    public struct LogTitle
    {
        public ColorIndex color;
        /// <summary>The label; a leading "@" is not printed.</summary>
        public string? type;
        public string? userdata;
        /// <summary>Who owns the work; "&amp;" stands for the location of the process-wide sign.</summary>
        public string? owner;
        public string? desc;
        public string? version;
    }
}
