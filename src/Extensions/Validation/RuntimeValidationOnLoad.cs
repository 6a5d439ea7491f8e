/*
 * Checks, before the first scene, a fixed list of expectations about how the runtime sizes, pins
 * and converts small sample types. The startup hook passes Run to Utils.PCall, and Run hands each
 * expectation to Check, which gives it to UDebug.Ensure together with a number. Whether a type is
 * blittable is asked in three ways: by pinning a value, by looking for references and by walking
 * the fields. The three are expected to disagree on bool. No check uses the result of another, so
 * their order does not matter.
 */
using System;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;

namespace Packages.com.morvek.core.extensions.Runtime.Base;

/// <summary>
/// Records cross into native libraries as raw memory. Before the first scene this looks whether the platform lays them out as expected, and
/// reports each check that does not hold by its number.
/// </summary>
public static class RuntimeValidationOnLoad
{
    /// <summary>
    /// Private fields take up room in the layout like public ones. Static fields are no part of an
    /// instance and are left out.
    /// </summary>
    const BindingFlags Fields = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    enum Enumeration { None }

    /// <summary>
    /// Without padding the int takes bytes 0 to 3 and the byte takes byte 4, which makes 5.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    public struct Blittable_t
    {
        public int i;
        public byte b;
    }

    /// <summary>
    /// The same fields with default packing: 5 bytes are rounded up to the alignment of the int,
    /// which makes 8.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct Blittable1_t
    {
        public int i;
        public byte b;
    }

    /// <summary>
    /// Automatic layout has no unmanaged form, so Marshal.SizeOf throws and SizeOf turns that into
    /// null.
    /// </summary>
    [StructLayout(LayoutKind.Auto)]
    public sealed class Blittable2_t
    {
        public int i;
        public byte b;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct RefHolding_t
    {
        public string? s;
    }

    [StructLayout(LayoutKind.Auto)]
    public sealed class RefHolding1_t
    {
        public string? s;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct RefHolding2_t
    {
        public string? f1, f2;
    }

    /// <summary>Whether a value can be pinned in memory.</summary>
    public static class BlittableHelper<T>
    {
        /// <summary>
        /// The test for a value type comes first, because default(T) of a class is null, and
        /// pinning null throws nothing.
        /// </summary>
        public static readonly bool IsBlittable = typeof(T).IsValueType && CanPin();

        static bool CanPin()
        {
            try
            {
                // The handle is freed at once, as it would keep the boxed value pinned otherwise.
                GCHandle.Alloc(default(T), GCHandleType.Pinned).Free();
                return true;
            }
            catch (ArgumentException)
            {
                return false;
            }
        }
    }

    public static class BlittableHelper2<T>
    {
        public static readonly bool IsBlittable = !RuntimeHelpers.IsReferenceOrContainsReferences<T>();
    }

    [StartupHook(StartupPhase.BeforeFirstScene)]
    static void OnBeforeSceneLoad()
    {
        UDebug.Print("Runtime.ValidationOnLoad.OnBeforeSceneLoad");
        Utils.PCall(Run);
    }

    internal static void Run()
    {
        // Marshalling turns a bool into a native BOOL of 4 bytes, although it takes 1 byte in
        // managed memory.
        Check(89, Marshal.SizeOf<bool>() != 1);
        Check(93, Marshal.SizeOf<bool>() == 4);
        Check(99, Marshal.SizeOf<Blittable_t>() == 5);
        Check(100, Marshal.SizeOf(typeof(Blittable_t)) == 5);
        Check(101, Marshal.SizeOf<Blittable1_t>() == 8);
        Check(102, Marshal.SizeOf<Blittable1_t>() != 5);
        // Each of these calls uses up two numbers, here 104 and 105.
        CheckWithoutSize(104, typeof(Enumeration));
        CheckWithoutSize(108, typeof(Blittable2_t));
        CheckWithoutSize(112, typeof(RefHolding1_t));
        Check(117, SizeOf(typeof(RefHolding2_t)) is null or > 0);
        Check(119, SizeOf(typeof(RefHolding2_t)) != null);
        Check(122, BlittableHelper<bool>.IsBlittable);
        Check(123, BlittableHelper<Blittable_t>.IsBlittable);
        Check(124, BlittableHelper<Blittable1_t>.IsBlittable);
        Check(127, !BlittableHelper<RefHolding1_t>.IsBlittable);
        Check(130, !IsBlittable(typeof(bool)));
        Check(131, !IsBlittable(typeof(char)));
        Check(133, IsBlittable(typeof(Enumeration)));
        Check(134, IsBlittable(typeof(byte)));
        Check(135, IsBlittable(typeof(int)));
        Check(136, IsBlittable(typeof(long)));
        Check(138, IsBlittable(typeof(Blittable_t)));
        Check(140, IsBlittable(typeof(Blittable1_t)));
        Check(141, !IsBlittable(typeof(RefHolding_t)));
        Check(143, !IsBlittable(typeof(RefHolding1_t)));
        Check(144, !IsBlittable(typeof(RefHolding2_t)));
        Check(153, !RuntimeHelpers.IsReferenceOrContainsReferences<Blittable_t>());
        Check(155, !RuntimeHelpers.IsReferenceOrContainsReferences<Blittable1_t>());
        Check(158, RuntimeHelpers.IsReferenceOrContainsReferences<RefHolding_t>());
        Check(160, RuntimeHelpers.IsReferenceOrContainsReferences<RefHolding1_t>());
        Check(162, BlittableHelper2<Blittable_t>.IsBlittable);
        Check(163, BlittableHelper2<Blittable1_t>.IsBlittable);
        Check(168, BlittableHelper2<bool>.IsBlittable);
        Check(169, BlittableHelper2<byte>.IsBlittable);
    }

    static void Check(int number, bool holds, [CallerFilePath] string file = "") => UDebug.Ensure(holds, null, nameof(Run), file, number);

    /// <summary>
    /// Null passes both checks. A size of 4 would pass the first and fail the second, so only
    /// number + 1 would be reported.
    /// </summary>
    static void CheckWithoutSize(int number, Type type)
    {
        int? size = SizeOf(type);
        Check(number, size is null or > 0);
        Check(number + 1, size == null);
    }

    static int? SizeOf(Type type)
    {
        try
        {
            return Marshal.SizeOf(type);
        }
        catch (ArgumentException)
        {
            return null;
        }
    }

    /// <summary>Whether native code sees the same bytes as managed code. Booleans, characters and references are converted on the way.</summary>
    static bool IsBlittable(Type type)
    {
        if (type.IsEnum) return true;
        // Primitives must be answered before the fields are walked, since an int has a field of
        // its own type and the recursion would not end.
        if (type.IsPrimitive) return type != typeof(bool) && type != typeof(char);
        // Blittable_t passes by its int and byte. RefHolding_t fails, as string is no value type.
        // A struct without instance fields passes.
        return type.IsValueType && Array.TrueForAll(type.GetFields(Fields), static field => IsBlittable(field.FieldType));
    }
}
