using System;
using System.Diagnostics.CodeAnalysis;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>A view of a table on the stack; disposing it takes the table from there.</summary>
    public partial struct Table : IEquatable<Table>, IDisposable
    {
        public static readonly Table Empty;

        TableObject m_obj;

        public Table(nint L, int index) =>
            m_obj = new TableObject(L, index < 0 && index > LUA_REGISTRYINDEX && L != 0 ? lua_absindex(L, index) : index);

        /// <summary>Pushes a new table.</summary>
        public Table(nint L)
        {
            if (L == 0) return;
            lua_newtable(L);
            m_obj = new TableObject(L, lua_gettop(L));
        }

        /// <summary>Pushes the global table of that name; any other value of the global gives way to a new table.</summary>
        public Table(nint L, string name)
        {
            if (L == 0) return;
            lua_getglobal(L, name);
            if (!lua_istable(L, -1))
            {
                lua_pop(L, 1);
                lua_newtable(L);
                lua_pushvalue(L, -1);
                lua_setglobal(L, name);
            }
            m_obj = new TableObject(L, lua_gettop(L));
        }

        public readonly nint L => m_obj.L;
        public int index => m_obj.index;
        public int Length => m_obj.Length;
        public bool Validate() => m_obj.Validate();
        public bool Remove() => m_obj.Remove();
        public void Dispose() => m_obj.Remove();
        public Table GetSubTable(string name) => m_obj.GetSubTable(name);

        public void Set(string key, object? value) => m_obj.Set(key, value);
        public void Set(int key, object? value) => m_obj.Set(key, value);
        public void ArraySet(int index, object? value) => m_obj.ArraySet(index, value);
        public void Set<T>(string key, T value) => m_obj.Set(key, value);
        public void Set<T>(int key, T value) => m_obj.Set(key, value);
        public void ArraySet<T>(int index, T value) => m_obj.ArraySet(index, value);

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? Get<T>(string key, T? defaultVal = default) => m_obj.Get(key, defaultVal);

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? Get<T>(int key, T? defaultVal = default) => m_obj.Get(key, defaultVal);

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? ArrayGet<T>(int index, T? defaultVal = default) => m_obj.ArrayGet(index, defaultVal);

        public bool TryGet<T>(string name, out T? value, T? defaultVal = default) => m_obj.TryGet(name, out value, defaultVal);

        // Text is never null.
        public string Get(string key, string? defaultVal) => m_obj.Get<string>(key, defaultVal ?? "");
        public string Get(int key, string? defaultVal) => m_obj.Get<string>(key, defaultVal ?? "");
        public string ArrayGet(int index, string? defaultVal) => m_obj.ArrayGet<string>(index, defaultVal ?? "");

        public bool TryGet(string key, out string value, string? defaultVal)
        {
            bool found = m_obj.TryGet(key, out string? text, defaultVal ?? "");
            value = text!;
            return found;
        }

        public readonly bool Equals(Table other) => m_obj == other.m_obj;
        public static bool Equals(Table a, Table b) => a.m_obj == b.m_obj;
        public override readonly bool Equals(object? obj) => obj is Table other && Equals(other);
        public override readonly int GetHashCode() => m_obj.GetHashCode();
        public static bool operator ==(Table a, Table b) => a.m_obj == b.m_obj;
        public static bool operator !=(Table a, Table b) => a.m_obj != b.m_obj;
    }
}
