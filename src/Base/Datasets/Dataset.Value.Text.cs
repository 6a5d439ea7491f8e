namespace Morvek.Base;

partial class Dataset
{
    partial class Value
    {
        /// <summary>The kind and the value.</summary>
        public override string ToString() => _value.Text(KindName, "null");

        public string ValueToString() => _value.Text(null, "null");

        /// <summary>The kind's own name, also where the enumeration would print a marker of the same number.</summary>
        string KindName => Type switch
        {
            SValue.DataType.Single => nameof(SValue.DataType.Single),
            SValue.DataType.Double => nameof(SValue.DataType.Double),
            _ => Type.ToString(),
        };

        /// <summary>Compares the contents; entries that are empty equal nothing.</summary>
        public bool Equals(Value? other) => other is not null && _value.Equals(other._value);
    }
}
