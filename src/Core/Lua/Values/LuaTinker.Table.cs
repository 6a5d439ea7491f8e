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

        TableObject _obj;

        public Table(nint L, int index) =>
            _obj = new TableObject(L, index < 0 && index > LUA_REGISTRYINDEX && L != 0 ? lua_absindex(L, index) : index);

        /// <summary>Pushes a new table.</summary>
        public Table(nint L)
        {
            if (L == 0) return;
            lua_newtable(L);
            _obj = new TableObject(L, lua_gettop(L));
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
            _obj = new TableObject(L, lua_gettop(L));
        }

        public readonly nint L => _obj.L;
        public int index => _obj.index;
        public int Length => _obj.Length;
        public bool Validate() => _obj.Validate();
        public bool Remove() => _obj.Remove();
        public void Dispose() => _obj.Remove();
        public Table GetSubTable(string name) => _obj.GetSubTable(name);

        public void Set(string key, object? value) => _obj.Set(key, value);
        public void Set(int key, object? value) => _obj.Set(key, value);
        public void ArraySet(int index, object? value) => _obj.ArraySet(index, value);
        public void Set<T>(string key, T value) => _obj.Set(key, value);
        public void Set<T>(int key, T value) => _obj.Set(key, value);
        public void ArraySet<T>(int index, T value) => _obj.ArraySet(index, value);

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? Get<T>(string key, T? defaultVal = default) => _obj.Get(key, defaultVal);

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? Get<T>(int key, T? defaultVal = default) => _obj.Get(key, defaultVal);

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? ArrayGet<T>(int index, T? defaultVal = default) => _obj.ArrayGet(index, defaultVal);

        public bool TryGet<T>(string name, out T? value, T? defaultVal = default) => _obj.TryGet(name, out value, defaultVal);

        // Text is never null.
        public string Get(string key, string? defaultVal) => _obj.Get<string>(key, defaultVal ?? "");
        public string Get(int key, string? defaultVal) => _obj.Get<string>(key, defaultVal ?? "");
        public string ArrayGet(int index, string? defaultVal) => _obj.ArrayGet<string>(index, defaultVal ?? "");

        public bool TryGet(string key, out string value, string? defaultVal)
        {
            bool found = _obj.TryGet(key, out string? text, defaultVal ?? "");
            value = text!;
            return found;
        }

        public readonly bool Equals(Table other) => _obj == other._obj;
        public static bool Equals(Table a, Table b) => a._obj == b._obj;
        public override readonly bool Equals(object? obj) => obj is Table other && Equals(other);
        public override readonly int GetHashCode() => _obj.GetHashCode();
        public static bool operator ==(Table a, Table b) => a._obj == b._obj;
        public static bool operator !=(Table a, Table b) => a._obj != b._obj;
    }
}
