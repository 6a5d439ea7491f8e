using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;
using Network;

namespace NetProto;

/// <summary>A message as its form says, with its fields by their names.</summary>
public sealed class FormMessage : BaseMessage
{
    readonly MessageForm _form;

    internal FormMessage(MessageForm form) => _form = form;

    /// <summary>A new message, whose fields the caller fills before sending it.</summary>
    public static FormMessage Create(string name) => new(FormOf(name));

    /// <summary>Has received messages of this name handled, as one of those that a <see cref="NetMessageReg"/> takes.</summary>
    public static (MessageBaseType, NetMessageHandler) On(string name, Action<FormMessage> handler) =>
        ((MessageBaseType)FormOf(name).Id, message => handler((FormMessage)message));

    static MessageForm FormOf(string name) => MessageForms.ByName.TryGetValue(name, out MessageForm? form) ? form
        : throw new ArgumentException($"This NetProto has no message '{name}'. An update whose Game.Main uses a new message has to bring NetProto too.");

    /// <summary>The values by their names. The message disposes them when it gets others.</summary>
    public Dataset Fields
    {
        get;
        internal set
        {
            field.Dispose();
            field = value;
        }
    } = Dataset.FromPool(Dataset.Type.Default);

    /// <summary>A field of a received message.</summary>
    public T? Get<T>(string field)
    {
        if (!Fields.Contains(field)) TellUnknown([field]);
        return Fields.Get<T>(field);
    }

    public string Name => _form.Name;

    public override MessageBaseType GetId() => (MessageBaseType)_form.Id;

    public override int Serialize(FastestBinaryWriter writer)
    {
        int start = writer.GetOffset();
        TellUnknown(Fields.GetTableKeys() ?? []);
        Write(writer, _form, Fields);
        return writer.GetOffset() - start;
    }

    public override int Deserialize(FastestBinaryReader reader)
    {
        int start = reader.GetOffset();
        Read(reader, _form, Fields);
        return reader.GetOffset() - start;
    }

    public override void DoReset() => Fields.Clear();

    /// <summary>Where a name is misspelt, the other side would get 0 or nothing in the field that was meant.</summary>
    void TellUnknown(IEnumerable<string> names)
    {
        foreach (string name in names.Except(FieldsOf(_form).Select(static field => field.Name)))
            ULogFile.Shared.instance.LogError("The message '{0}' has no field '{1}'.", Name, name);
    }

    static IEnumerable<(string Name, bool IsList, char Code)> FieldsOf(MessageForm form)
    {
        string[] parts = form.Fields.Split(',');
        for (int i = 0; i < parts.Length - 1; i++) yield return (parts[i].TrimStart('$'), parts[i][0] == '$', parts[^1][i]);
    }

    static void Write(FastestBinaryWriter writer, MessageForm form, Dataset? fields)
    {
        foreach (var (name, isList, code) in FieldsOf(form))
        {
            if (isList) WriteList(writer, form, code, fields, name);
            else if (char.IsDigit(code)) Write(writer, form.Nested[code - '1'], fields?.Get<Dataset>(name));
            else WriteValue(writer, code, fields, name);
        }
    }

    static void WriteList(FastestBinaryWriter writer, MessageForm form, char code, Dataset? fields, string name)
    {
        switch (code)
        {
            case 'n': BinSerializer.WriteList_String(writer, fields?.Get<List<string>>(name)); return;
            case 'r': BinSerializer.WriteList_Int64(writer, fields?.Get<List<long>>(name)); return;
            case 't': BinSerializer.WriteList_Int32(writer, fields?.Get<List<int>>(name)); return;
            case 'w': BinSerializer.WriteList_Byte(writer, fields?.Get<List<byte>>(name)); return;
            case 'x': BinSerializer.WriteList_SByte(writer, fields?.Get<List<sbyte>>(name)); return;
            case 'y': BinSerializer.WriteList_Boolean(writer, fields?.Get<List<bool>>(name)); return;
            case not (>= '1' and <= '9'): throw new NotSupportedException($"no field has the type '{code}'");
        }
        Dataset? list = fields?.Get<Dataset>(name);
        writer.Write((short)(list?.GetArrayCount() ?? 0));
        for (int i = 0; i < list?.GetArrayCount(); i++) Write(writer, form.Nested[code - '1'], list.Get<Dataset>(i));
    }

    static void WriteValue(FastestBinaryWriter writer, char code, Dataset? fields, string name)
    {
        switch (code)
        {
            case 'n': BinSerializer.Write_String(writer, fields?.Get<string>(name)); break;
            case 'r': writer.Write(fields?.Get<long>(name) ?? 0); break;
            case 't': writer.Write(fields?.Get<int>(name) ?? 0); break;
            case 'w': writer.Write(fields?.Get<byte>(name) ?? 0); break;
            case 'x': writer.Write(fields?.Get<sbyte>(name) ?? 0); break;
            case 'y': writer.Write(fields?.Get<bool>(name) ?? false); break;
            default: throw new NotSupportedException($"no field has the type '{code}'");
        }
    }

    static void Read(FastestBinaryReader reader, MessageForm form, Dataset fields)
    {
        foreach (var (name, isList, code) in FieldsOf(form))
        {
            if (isList) ReadList(reader, form, code, fields, name);
            else if (char.IsDigit(code)) fields.Set(name, ReadNested(reader, form.Nested[code - '1']));
            else ReadValue(reader, code, fields, name);
        }
    }

    static void ReadList(FastestBinaryReader reader, MessageForm form, char code, Dataset fields, string name)
    {
        switch (code)
        {
            case 'n': fields.Set(name, BinSerializer.ReadList_String(reader)); return;
            case 'r': fields.Set(name, BinSerializer.ReadList_Int64(reader)); return;
            case 't': fields.Set(name, BinSerializer.ReadList_Int32(reader)); return;
            case 'w': fields.Set(name, BinSerializer.ReadList_Byte(reader)); return;
            case 'x': fields.Set(name, BinSerializer.ReadList_SByte(reader)); return;
            case 'y': fields.Set(name, BinSerializer.ReadList_Boolean(reader)); return;
            case not (>= '1' and <= '9'): throw new NotSupportedException($"no field has the type '{code}'");
        }
        Dataset list = Dataset.FromPool(Dataset.Type.Array);
        for (int left = reader.ReadInt16(); left > 0; left--) list.Add(ReadNested(reader, form.Nested[code - '1']));
        fields.Set(name, list);
    }

    static Dataset ReadNested(FastestBinaryReader reader, MessageForm form)
    {
        Dataset nested = Dataset.FromPool(Dataset.Type.Default);
        Read(reader, form, nested);
        return nested;
    }

    static void ReadValue(FastestBinaryReader reader, char code, Dataset fields, string name)
    {
        switch (code)
        {
            case 'n': fields.Set(name, BinSerializer.Read_String(reader)); break;
            case 'r': fields.Set(name, reader.ReadInt64()); break;
            case 't': fields.Set(name, reader.ReadInt32()); break;
            case 'w': fields.Set(name, reader.ReadByte()); break;
            case 'x': fields.Set(name, reader.ReadSByte()); break;
            case 'y': fields.Set(name, reader.ReadBoolean()); break;
            default: throw new NotSupportedException($"no field has the type '{code}'");
        }
    }
}
