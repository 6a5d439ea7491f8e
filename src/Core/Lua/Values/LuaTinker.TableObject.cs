using System;
using System.Diagnostics.CodeAnalysis;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>
    /// A table by its place on the stack. It is found again when the stack has changed below it, and lost for good when it has left
    /// the stack.
    /// </summary>
    public struct TableObject : IEquatable<TableObject>
    {
        public static readonly TableObject Empty;

        nint _l;
        nint _pointer;
        int _index;

        public TableObject(nint L, int index)
        {
            if (L != 0 && lua_istable(L, index)) (_l, _pointer, _index) = (L, lua_topointer(L, index), index);
        }

        public readonly nint L => _l;

        public int index => Validate() ? _index : 0;

        public int Length => Validate() ? (int)lua_rawlen(_l, _index) : 0;

        public bool Validate()
        {
            if (_pointer == 0) return false;
            if (lua_topointer(_l, _index) == _pointer) return true;
            for (int i = 1, top = lua_gettop(_l); i <= top; i++)
            {
                if (lua_topointer(_l, i) != _pointer) continue;
                _index = i;
                return true;
            }
            _pointer = 0;
            return false;
        }

        /// <summary>Takes the table from the stack.</summary>
        public bool Remove()
        {
            if (!Validate()) return false;
            lua_remove(_l, _index);
            (_index, _pointer) = (0, 0);
            return true;
        }

        /// <summary>Pushes the table in that field; nothing is pushed for an empty view.</summary>
        public Table GetSubTable(string name)
        {
            if (!IsThere()) return Table.Empty;
            lua_getfield(_l, _index, name);
            if (lua_istable(_l, -1)) return new Table(_l, -1);
            lua_pop(_l, 1);
            return Table.Empty;
        }

        public readonly bool Equals(TableObject other) => _l == other._l && _pointer == other._pointer && _index == other._index;
        public override readonly bool Equals(object? obj) => Equals(obj is TableObject other ? other : Empty);
        public override readonly int GetHashCode() => _index;
        public static bool operator ==(TableObject a, TableObject b) => a.Equals(b);
        public static bool operator !=(TableObject a, TableObject b) => !a.Equals(b);

        bool IsThere()
        {
            if (Validate()) return true;
            LogError("invalid table!");
            return false;
        }

        // A text names a field, which a metamethod may give or take. An integer is a raw key; an index counts from 0.

        public void Set(string key, object? value)
        {
            if (!Validate()) return;
            PushObject(_l, value);
            lua_setfield(_l, _index, key);
        }

        public void Set(int key, object? value)
        {
            if (!Validate()) return;
            PushObject(_l, value);
            lua_rawseti(_l, _index, key);
        }

        public void ArraySet(int index, object? value) => Set(index + 1, value);

        public void Set<T>(string key, T value)
        {
            if (!Validate()) return;
            GPush<T>.Invoke(_l, value);
            lua_setfield(_l, _index, key);
        }

        public void Set<T>(int key, T value)
        {
            if (!Validate()) return;
            GPush<T>.Invoke(_l, value);
            lua_rawseti(_l, _index, key);
        }

        public void ArraySet<T>(int index, T value) => Set(index + 1, value);

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? Get<T>(string key, T? defaultVal = default)
        {
            TryGet(key, out T? value, defaultVal);
            return value!;
        }

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? Get<T>(int key, T? defaultVal = default)
        {
            if (!IsThere()) return defaultVal;
            lua_rawgeti(_l, _index, key);
            Take(out T? value, defaultVal);
            return value!;
        }

        [return: NotNullIfNotNull(nameof(defaultVal))]
        public T? ArrayGet<T>(int index, T? defaultVal = default) => Get(index + 1, defaultVal);

        /// <summary>False: the field is nil and the value is the default.</summary>
        public bool TryGet<T>(string name, out T? value, T? defaultVal = default)
        {
            value = defaultVal;
            if (!IsThere()) return false;
            lua_getfield(_l, _index, name);
            return Take(out value, defaultVal);
        }

        readonly bool Take<T>(out T? value, T? defaultVal)
        {
            bool found = !lua_isnil(_l, -1);
            value = found ? Pop(_l, defaultVal) : defaultVal;
            if (!found) lua_pop(_l, 1);
            return found;
        }
    }
}
