/*
 * Wraps the native message box and the calls into Java classes. Every string argument gets its own
 * Utf8Argument, declared with using, so the pointers stay good until the native function has
 * returned and are then released in reverse order. The library's result goes back to the caller as
 * it is.
 */
namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_Morvek_MessageBox = new("Morvek_MessageBox");
    public static int Morvek_MessageBox(string? title, string? msg, uint flags)
    {
        using var titleText = new Utf8Argument(title);
        using var msgText = new Utf8Argument(msg);
        return ((delegate* unmanaged[Cdecl]<nint, nint, uint, int>)s_Morvek_MessageBox.Address)(titleText.Pointer, msgText.Pointer, flags);
    }

    /// <summary>
    /// The three texts are converted here, but args is passed on as a bare pointer. Its layout has
    /// to agree with paramCode, and nothing in the wrapper compares the two.
    /// </summary>
    static NativeEntry s_jni_call_java_class_method = new("jni_call_java_class_method");
    public static nint jni_call_java_class_method(string? className, string? methodName, string? paramCode, nint args)
    {
        using var classNameText = new Utf8Argument(className);
        using var methodNameText = new Utf8Argument(methodName);
        using var paramCodeText = new Utf8Argument(paramCode);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_jni_call_java_class_method.Address)(classNameText.Pointer, methodNameText.Pointer, paramCodeText.Pointer, args);
    }

    static NativeEntry s_jni_call_static_java_class_method = new("jni_call_static_java_class_method");
    public static nint jni_call_static_java_class_method(string? className, string? methodName, string? paramCode, nint args)
    {
        using var classNameText = new Utf8Argument(className);
        using var methodNameText = new Utf8Argument(methodName);
        using var paramCodeText = new Utf8Argument(paramCode);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_jni_call_static_java_class_method.Address)(classNameText.Pointer, methodNameText.Pointer, paramCodeText.Pointer, args);
    }

    /// <summary>
    /// The cast names two fixed arguments, not a C variable argument list, so further values can
    /// only be reached through args.
    /// </summary>
    static NativeEntry s_jni_test_varaiable_paramter = new("jni_test_varaiable_paramter");
    public static nint jni_test_varaiable_paramter(string? fmt, nint args)
    {
        using var fmtText = new Utf8Argument(fmt);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint>)s_jni_test_varaiable_paramter.Address)(fmtText.Pointer, args);
    }
}
