namespace NativeLua;

partial class LuaTasker
{
    /// <summary>A script that another one asked for.</summary>
    public sealed class PostRunInfo
    {
        public string fileName = "", sourceCode = "";
        public LuaThreadBank? bank;
        public EnvType envType = EnvType.Default;
        public readonly int threadId = LuaThread.GenId();
    }
}
