using System.Diagnostics.CodeAnalysis;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    // A text names a field, which a metamethod may give or take. An integer is a raw key; an index counts from 0.
    partial struct TableObject
    {
        public void Set(string key, object? value)
        {
            if (!Validate()) return;
            PushObject(m_L, value);
            lua_setfield(m_L, m_index, key);
        }

        public void Set(int key, object? value)
        {
            if (!Validate()) return;
            PushObject(m_L, value);
            lua_rawseti(m_L, m_index, key);
        }

        public void ArraySet(int index, object? value) => Set(index + 1, value);

        public void Set<T>(string key, T value)
        {
            if (!Validate()) return;
            GPush<T>.Invoke(m_L, value);
            lua_setfield(m_L, m_index, key);
        }

        public void Set<T>(int key, T value)
        {
            if (!Validate()) return;
            GPush<T>.Invoke(m_L, value);
            lua_rawseti(m_L, m_index, key);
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
            lua_rawgeti(m_L, m_index, key);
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
            lua_getfield(m_L, m_index, name);
            return Take(out value, defaultVal);
        }

        readonly bool Take<T>(out T? value, T? defaultVal)
        {
            bool found = !lua_isnil(m_L, -1);
            value = found ? Pop(m_L, defaultVal) : defaultVal;
            if (!found) lua_pop(m_L, 1);
            return found;
        }
    }
}
