using System;

namespace NativeLua;

partial class LuaDatabase
{
    // The same by texts.
    partial class Query
    {
        delegate T Reader<T>(Query query, ReadOnlySpan<byte> key);

        public int RawGetInt(string key) => Read(key, static (query, key) => query.RawGetInt(key));
        public int GetInt(string key) => Read(key, static (query, key) => query.GetInt(key));
        public float RawGetFloat(string key) => Read(key, static (query, key) => query.RawGetFloat(key));
        public float GetFloat(string key) => Read(key, static (query, key) => query.GetFloat(key));
        public double RawGetNumber(string key) => Read(key, static (query, key) => query.RawGetNumber(key));
        public double GetNumber(string key) => Read(key, static (query, key) => query.GetNumber(key));
        public bool RawGetBoolean(string key) => Read(key, static (query, key) => query.RawGetBoolean(key));
        public bool GetBoolean(string key) => Read(key, static (query, key) => query.GetBoolean(key));
        public string? RawGetString(string key) => Read(key, static (query, key) => query.RawGetString(key));
        public string? GetString(string key) => Read(key, static (query, key) => query.GetString(key));

        public nint RawGetStringPtr(string key, out int len)
        {
            (nint text, len) = Read(key, static (query, key) => (query.RawGetStringPtr(key, out int length), length));
            return text;
        }

        public nint GetStringPtr(string key, out int len)
        {
            (nint text, len) = Read(key, static (query, key) => (query.GetStringPtr(key, out int length), length));
            return text;
        }

        public void RawGetField(string key) => Read(key, static (query, key) =>
        {
            query.RawGetField(key);
            return 0;
        });

        public void GetField(string key) => Read(key, static (query, key) =>
        {
            query.GetField(key);
            return 0;
        });

        T Read<T>(string key, Reader<T> read)
        {
            using var name = new NativeText(key, stackalloc byte[NativeText.Room(key)]);
            return read(this, name.Bytes);
        }
    }
}
