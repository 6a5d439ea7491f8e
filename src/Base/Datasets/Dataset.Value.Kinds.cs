/*
 * Fills an entry from a value whose type is known at compile time. The constructors pass to the
 * Set overload of the same type, which stores into the SValue inside; only the object constructor
 * looks at the runtime type. Which overload the compiler picks therefore decides the type under
 * which the value is stored.
 */
using Engine;

namespace Morvek.Base;

partial class Dataset
{
    partial class Value
    {
        /// <summary>
        /// The constructors leave _instId at -1, so Dispose empties such an entry instead of giving
        /// it to the pool. The pool's own factory also starts here and then assigns an id.
        /// </summary>
        public Value() { }
        public Value(bool v) => Set(v);
        public Value(char v) => Set(v);
        public Value(sbyte v) => Set(v);
        public Value(byte v) => Set(v);
        public Value(short v) => Set(v);
        public Value(ushort v) => Set(v);
        public Value(int v) => Set(v);
        public Value(uint v) => Set(v);
        public Value(in long v) => Set(v);
        public Value(in ulong v) => Set(v);
        public Value(in nint v) => Set(v);
        public Value(in nuint v) => Set(v);
        public Value(Color32 v) => Set(v);
        public Value(in Vector2Int v) => Set(v);
        public Value(in Vector3Int v) => Set(v);
        public Value(in Vector4Int v) => Set(v);
        public Value(float v) => Set(v);
        public Value(in Vector2 v) => Set(v);
        public Value(in Vector3 v) => Set(v);
        public Value(in Vector4 v) => Set(v);
        public Value(in Quaternion v) => Set(v);
        public Value(in Color v) => Set(v);
        public Value(in double v) => Set(v);
        public Value(in decimal v) => Set(v);
        public Value(string? v) => Set(v);
        public Value(Dataset? v) => Set(v);
        public Value(EngineObject? v) => Set(v);

        /// <summary>A text becomes one; any other object is held as an object, whatever it is.</summary>
        public Value(object? v)
        {
            // A boxed 5 stays an object here, while an argument declared as int reaches the int
            // constructor.
            if (v is string text) Set(text);
            else _value.Set<object?>(v);
        }

        /// <summary>
        /// The argument's declared type counts: 1 is stored through the int overload and 1L through
        /// the long one.
        /// </summary>
        public void Set(bool v) => _value.Set(v);
        public void Set(char v) => _value.Set(v);
        public void Set(sbyte v) => _value.Set(v);
        public void Set(byte v) => _value.Set(v);
        public void Set(short v) => _value.Set(v);
        public void Set(ushort v) => _value.Set(v);
        public void Set(int v) => _value.Set(v);
        public void Set(uint v) => _value.Set(v);
        public void Set(in long v) => _value.Set(v);
        public void Set(in ulong v) => _value.Set(v);
        public void Set(in nint v) => _value.Set(v);
        public void Set(in nuint v) => _value.Set(v);
        public void Set(Color32 v) => _value.Set(v);
        public void Set(in Vector2Int v) => _value.Set(v);
        public void Set(in Vector3Int v) => _value.Set(v);
        public void Set(in Vector4Int v) => _value.Set(v);
        public void Set(float v) => _value.Set(v);
        public void Set(in Vector2 v) => _value.Set(v);
        public void Set(in Vector3 v) => _value.Set(v);
        public void Set(in Vector4 v) => _value.Set(v);
        public void Set(in Quaternion v) => _value.Set(v);
        public void Set(in Color v) => _value.Set(v);
        public void Set(in double v) => _value.Set(v);
        public void Set(in decimal v) => _value.Set(v);
        /// <summary>
        /// No constructor above is declared for Rect or RectInt; make an empty entry and set it.
        /// </summary>
        public void Set(Rect v) => _value.Set(v);
        public void Set(RectInt v) => _value.Set(v);
        public void Set(string? v) => _value.Set(v);
        /// <summary>
        /// T is fixed to EngineObject here. An argument declared as a subclass binds to the generic
        /// Set instead, with that subclass as T.
        /// </summary>
        public void Set(EngineObject? v) => _value.Set<EngineObject?>(v);
        /// <summary>
        /// Holds the reference, not a copy. Resetting the entry later empties this dataset, whereas
        /// MoveoutDataset hands it back with its contents.
        /// </summary>
        public void Set(Dataset? v) => _value.Set<Dataset?>(v);
    }
}
