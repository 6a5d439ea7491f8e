namespace NativeLua;

partial class LuaFunctor
{
    /// <summary>
    /// Pushes an argument by its static type; one of a general class by its own type, so that a number or text in it arrives as such.
    /// </summary>
    internal static class _GPush<T>
    {
        internal static void Invoke(nint L, T value)
        {
            if (LuaTinker.GPush<T>._invoke is { } push) push(L, value);
            else if (!LuaTinker.PushEnum(L, value)) LuaTinker.PushObject(L, value);
        }
    }
}
