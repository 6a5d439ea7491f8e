namespace Morvek.Base;

public static class HandleRefExtensions
{
    /// <summary>A handle on the present use of the object; empty for an object that lies in its pool.</summary>
    public static HandleRef<T> MakeRef<T>(this T? obj) where T : class, IRefable
    {
        if (obj is null) return HandleRef<T>.Null;
        ID64 id = obj.GetRefID();
        return id == ID64.Zero ? HandleRef<T>.Null : new HandleRef<T>(id, obj);
    }

    public static HandleRef<T> makeref<T>(this T? obj) where T : class, IRefable => obj.MakeRef();

    public static HandleRef<IRefable> toref<T>(this T? obj) where T : class, IRefable => MakeRef<IRefable>(obj);
}
