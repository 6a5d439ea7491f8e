using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Morvek.Base;

partial struct TypeID
{
    /// <summary>How values of a type lie in memory: it decides how a dynamic value carries them.</summary>
    public struct Info
    {
        public bool IsValueType;
        public bool IsBlittable;
        /// <summary>Holds no reference at any depth.</summary>
        public bool IsUnmanaged;
        public bool IsEnum;
        /// <summary>Bytes of an unmanaged type, else 0.</summary>
        public int Size;
        /// <summary>Bytes of the type as native code gets it; 0 for enumerations and where there is no such form.</summary>
        public int MarshalSize;
        public bool IsRefable;
        public TypeID ID;
        public Type? Type;

        public static Info Ctor<T>(SValue.DataType type) => Ctor<T>((int)type);

        public static Info Ctor<T>(int typeId)
        {
            Type type = typeof(T);
            bool unmanaged = !RuntimeHelpers.IsReferenceOrContainsReferences<T>();
            return new Info
            {
                Type = type,
                ID = new TypeID(typeId),
                IsValueType = type.IsValueType,
                IsEnum = type.IsEnum,
                IsBlittable = unmanaged && IsPinnable<T>(),
                IsUnmanaged = unmanaged,
                Size = unmanaged ? SysUnsafe.SizeOf<T>() : 0,
                // Asked for the usual class, the platform would throw.
                MarshalSize = type.IsEnum || type.IsAutoLayout ? 0 : NativeSize<T>(),
                IsRefable = typeof(IRefable).IsAssignableFrom(type),
            };
        }

        /// <summary>The platform pins exactly what native code can read in place.</summary>
        static bool IsPinnable<T>()
        {
            try
            {
                GCHandle.Alloc(default(T), GCHandleType.Pinned).Free();
                return true;
            }
            catch (ArgumentException)
            {
                return false;
            }
        }

        static int NativeSize<T>()
        {
            try
            {
                return Marshal.SizeOf<T>();
            }
            catch (ArgumentException)
            {
                return 0;
            }
        }
    }
}
