namespace Morvek.Base;

partial struct SValue
{
    /// <summary>
    /// The kinds of values that have a number of their own. The order of the members is kept as it stands: where a marker
    /// shares a number with a kind, it decides which of the two names is printed.
    /// </summary>
    public enum DataType
    {
        Null = 0,
        Boolean = 1,
        Char = 2,
        SByte = 3,
        Byte = 4,
        Int16 = 5,
        UInt16 = 6,
        Int32 = 7,
        UInt32 = 8,
        Int64 = 9,
        UInt64 = 10,
        IntPtr = 11,
        UIntPtr = 12,
        Color32 = 13,
        Vector2Int = 14,
        Vector3Int = 15,
        Vector4Int = 16,
        Single = 17,
        Vector2 = 18,
        Vector3 = 19,
        Vector4 = 20,
        Quaternion = 21,
        Color = 22,
        Double = 23,
        Decimal = 24,
        Object = 25,
        String = 26,
        Dataset = 27,
        EngineObject = 28,
        _Count = 29,
        _IntegerBegin = 1,
        _IntegerEnd = 17,
        _SingleBegin = 17,
        _SingleEnd = 23,
        _ValueTypeBegin = 1,
        _ValueTypeEnd = 25,
        _RefTypeBegin = 25,
        _RefTypepeEnd = 29,
    }
}
