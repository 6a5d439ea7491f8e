namespace Morvek.Base;

/// <summary>Hears what a JSON document holds, in its order. Each answer says whether to go on.</summary>
public interface IJsonHandler
{
    bool OnNull();
    bool OnBoolean(bool b);
    bool OnInt(int i);
    bool OnUInt(uint u);
    bool OnInt64(long i);
    bool OnUInt64(ulong u);
    bool OnDouble(double d);
    bool OnString(string str);
    bool OnStartObject();
    bool OnKey(string str);
    bool OnEndObject(int memberCount);
    bool OnStartArray();
    bool OnEndArray(int elementCount);
}
