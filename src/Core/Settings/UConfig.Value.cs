/*
 * Holds one setting as a key, a kind and one field per kind, of which only the field that matches
 * _type counts. UConfig empties a value, sets its kind and then fills that field; the To methods
 * switch on the kind to convert it. Text is parsed and written with the invariant culture, so
 * results don't depend on the machine's language.
 */
using System;
using System.Globalization;
using Engine;

namespace Morvek.Core;

partial class UConfig
{
    /// <summary>One setting. Reading it as a kind that it can't be converted to gives the default.</summary>
    [Serializable]
    public sealed class Value
    {
        /// <summary>
        /// Settings files store these as numbers, Boolean as 0 up to Curve as 4, so a new order
        /// would change what existing files mean.
        /// </summary>
        public enum Type { Boolean, Int, Float, String, Curve }

        [Stored] internal Type _type;
        [Stored] string _key = "";
        [Stored] internal bool _bval;
        [Stored] internal int _ival;
        [Stored] internal float _fval;
        [Stored] internal string _sval = "";
        [Stored] internal AnimationCurve? _curve;
        [Stored] string _desc = "";

        Value() { }
        internal Value(string key) => _key = key;

        public Type type => _type;
        public string key => _key;
        public AnimationCurve? curve => _curve;

        public string? desc
        {
            get => _desc;
            set => _desc = value ?? "";
        }

        /// <summary>
        /// Key, kind and description stay; Place sets the new kind right after.
        /// </summary>
        public void Clear() => (_bval, _ival, _fval, _sval, _curve) = (false, 0, 0, "", null);

        internal void Optimize()
        {
            _bval &= _type == Type.Boolean;
            if (_type != Type.Int) _ival = 0;
            if (_type != Type.Float) _fval = 0;
            if (_type != Type.String) _sval = "";
            if (_type != Type.Curve) _curve = null;
        }

        /// <summary>
        /// A float loses its fraction, so 2.9 gives 2 and -2.9 gives -2. The text "12" gives 12,
        /// but "2.5" is no integer and gives the default.
        /// </summary>
        internal int ToInt(int defaultVal) => _type switch
        {
            Type.Boolean => _bval ? 1 : 0,
            Type.Int => _ival,
            Type.Float => (int)_fval,
            Type.String when int.TryParse(_sval, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) => number,
            _ => defaultVal,
        };

        /// <summary>
        /// A comma in text counts as a thousands separator: "1,500" gives 1500, "1.5" gives 1.5.
        /// </summary>
        internal float ToFloat(float defaultVal) => _type switch
        {
            Type.Boolean => _bval ? 1 : 0,
            Type.Int => _ival,
            Type.Float => _fval,
            Type.String when float.TryParse(_sval, CultureInfo.InvariantCulture, out float number) => number,
            _ => defaultVal,
        };

        /// <summary>
        /// Only empty text gives the default; text such as "yes" or "2" is false, though the Int 2
        /// is true.
        /// </summary>
        internal bool ToBoolean(bool defaultVal) => _type switch
        {
            Type.Boolean => _bval,
            Type.Int => _ival != 0,
            Type.Float => _fval != 0,
            Type.String when _sval != "" => _sval == "1" || _sval.Equals("true", StringComparison.OrdinalIgnoreCase),
            _ => defaultVal,
        };

        internal string? ToText(string? defaultVal) => _type switch
        {
            Type.Boolean => _bval ? "true" : "false",
            Type.Int => _ival.ToString(CultureInfo.InvariantCulture),
            Type.Float => _fval.ToString(CultureInfo.InvariantCulture),
            Type.String => _sval,
            _ => defaultVal,
        };
    }
}
