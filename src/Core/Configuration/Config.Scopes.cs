using System;

namespace Morvek.Base;

public static partial class ApplicationStreamingAssetsLoader
{
    public static partial class Config
    {
        /// <summary>While one is open on a thread, that thread reads built-in settings only.</summary>
        public struct BuiltinScope : IDisposable
        {
            [ThreadStatic] static int s_current;
            int valid;

            public static int current
            {
                get => s_current;
                set => s_current = value;
            }

            public static BuiltinScope Enter()
            {
                s_current++;
                return new BuiltinScope { valid = 1 };
            }

            public void Dispose()
            {
                if (valid > 0) s_current--;
                valid = -1;
            }
        }

        /// <summary>While <see cref="current"/> is set, missing built-in settings count as an error. Opening a scope does not set it.</summary>
        public struct OpenWriteScope : IDisposable
        {
            [ThreadStatic] static int s_current;
            int valid;

            public static int current
            {
                get => s_current;
                set => s_current = value;
            }

            public static OpenWriteScope Enter() => new() { valid = 1 };

            public void Dispose() => valid = -1;
        }
    }
}
