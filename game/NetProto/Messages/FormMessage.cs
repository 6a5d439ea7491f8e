/*
 * Turns messages into bytes and back by walking their form, with no class for each message. Create
 * and On look the form up by name; Serialize and Deserialize run through FieldsOf in the form's
 * order, and nested forms recurse. Neither names nor types go over the wire, so Write and Read
 * have to match case by case. Values of a wrong type and unknown names are logged and don't stop
 * the message; only a message name or type letter that is not known throws.
 */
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

    /// <summary>
    /// On comes through here too, so a misspelt name throws when the handler is registered, not
    /// when the message arrives.
    /// </summary>
    static MessageForm FormOf(string name) => MessageForms.ByName.TryGetValue(name, out MessageForm? form) ? form
        : throw new ArgumentException($"This NetProto has no message '{name}'. An update whose Game.Main uses a new message has to bring NetProto too.");

    /// <summary>The values by their names. The message disposes them when it gets others.</summary>
    public Dataset Fields
    {
        get;
        internal set
        {
            // The old dataset ends here, so nobody may keep a reference to Fields across a set.
            // The new one belongs to the message from now on.
            field.Dispose();
            field = value;
        }
    } = Dataset.FromPool(Dataset.Type.Default);

    /// <summary>A field of a received message.</summary>
    public T? Get<T>(string field)
    {
        // A field that the form has but that holds no value comes here too. TellUnknown then logs
        // nothing, as it drops names that the form knows.
        if (Fields.GetValue(field) is not { HasValue: true } value) TellUnknown(_form, [field]);
        else if (!FieldTypes.CanRead<T>(value)) TellWrong(_form, field, value, typeof(T).Name);
        // The checks only log: the caller still gets whatever the dataset makes of the value.
        return Fields.Get<T>(field);
    }

    public string Name => _form.Name;

    public override MessageBaseType GetId() => (MessageBaseType)_form.Id;

    public override int Serialize(FastestBinaryWriter writer)
    {
        // The writer may already hold other data, so the result is the distance its offset moved,
        // not the offset itself.
        int start = writer.GetOffset();
        Write(writer, _form, Fields);
        return writer.GetOffset() - start;
    }

    public override int Deserialize(FastestBinaryReader reader)
    {
        int start = reader.GetOffset();
        // Fields are set in the present dataset, which is not cleared before.
        Read(reader, _form, Fields);
        return reader.GetOffset() - start;
    }

    /// <summary>
    /// Empties the dataset but keeps it, so the message can be filled again.
    /// </summary>
    public override void DoReset() => Fields.Clear();

    /// <summary>Where a name is misspelt, the other side would get 0 or nothing in the field that was meant.</summary>
    static void TellUnknown(MessageForm form, IEnumerable<string> names)
    {
        foreach (string name in names.Except(FieldsOf(form).Select(static field => field.Name)))
            ULogFile.Shared.instance.LogError("The message '{0}' has no field '{1}'.", form.Name, name);
    }

    static void TellWrong(MessageForm form, string field, Dataset.Value value, string type) =>
        ULogFile.Shared.instance.LogError(
            "The message '{0}' holds {1} in its field '{2}', which is no {3}.", form.Name, FieldTypes.Describe(value), field, type);

    static IEnumerable<(string Name, bool IsList, char Code)> FieldsOf(MessageForm form)
    {
        // The last part holds one type letter for each name before it, and MessageForm has checked
        // that the counts agree. "$m_list,1" gives (m_list, true, '1'); "m_lantern,m_text,wn"
        // gives (m_lantern, false, 'w') and (m_text, false, 'n').
        string[] parts = form.Fields.Split(',');
        for (int i = 0; i < parts.Length - 1; i++) yield return (parts[i].TrimStart('$'), parts[i][0] == '$', parts[^1][i]);
    }

    static void Write(FastestBinaryWriter writer, MessageForm form, Dataset? fields)
    {
        // Counts the fields of the form that the dataset has, to find surplus names at the end
        // without comparing them each time.
        int known = 0;
        foreach (var (name, isList, code) in FieldsOf(form))
        {
            // A missing field is still written, as 0, false or an empty value: skipping it would
            // shift all that the reader takes after it.
            Dataset.Value? value = fields?.GetValue(name);
            if (value != null) known++;
            if (value is { HasValue: true } && !FieldTypes.CanSend(value, isList, code)) TellWrong(form, name, value, FieldTypes.Describe(isList, code));
            // Digits count from 1 and Nested from 0, so '1' is Nested[0]. Where the dataset is
            // missing, the nested form is written with null fields, each with its default.
            if (isList) WriteList(writer, form, code, value, name);
            else if (char.IsDigit(code)) Write(writer, form.Nested[code - '1'], value?.Get<Dataset>());
            else WriteValue(writer, code, value);
        }
        // With 3 entries of which the form knows 2, one name must be foreign. Only then are the
        // names compared and logged.
        if (fields?.GetTableCount() > known) TellUnknown(form, fields.GetTableKeys()!);
    }

    static void WriteList(FastestBinaryWriter writer, MessageForm form, char code, Dataset.Value? value, string name)
    {
        switch (code)
        {
            case 'n': BinSerializer.WriteList_String(writer, value?.Get<List<string>>()); return;
            case 'r': BinSerializer.WriteList_Int64(writer, value?.Get<List<long>>()); return;
            case 't': BinSerializer.WriteList_Int32(writer, value?.Get<List<int>>()); return;
            case 'w': BinSerializer.WriteList_Byte(writer, value?.Get<List<byte>>()); return;
            case 'x': BinSerializer.WriteList_SByte(writer, value?.Get<List<sbyte>>()); return;
            case 'y': BinSerializer.WriteList_Boolean(writer, value?.Get<List<bool>>()); return;
            // Lets the digits of nested forms go on below the switch; any other letter throws
            // before something is written for this field.
            case not (>= '1' and <= '9'): throw new NotSupportedException($"no field has the type '{code}'");
        }
        Dataset? list = value?.Get<Dataset>();
        // The number of entries goes first, as 16 bits, and ReadList takes it back with ReadInt16.
        // No list is written as 0 entries.
        writer.Write((short)(list?.GetArrayCount() ?? 0));
        for (int i = 0; i < list?.GetArrayCount(); i++)
        {
            if (list.GetValue(i) is { HasValue: true } entry && !FieldTypes.CanSend(entry, false, code))
                TellWrong(form, name, entry, FieldTypes.Describe(false, code));
            // An entry of the wrong type is logged but written all the same, so the entries still
            // match the count.
            Write(writer, form.Nested[code - '1'], list.Get<Dataset>(i));
        }
    }

    static void WriteValue(FastestBinaryWriter writer, char code, Dataset.Value? value)
    {
        // The 0 after ?? takes the type of the getter before it, so each case calls the overload
        // of Write for its own type. A changed getter would change what ReadValue has to read.
        switch (code)
        {
            case 'n': BinSerializer.Write_String(writer, value?.Get<string>()); break;
            case 'r': writer.Write(value?.GetInt64() ?? 0); break;
            case 't': writer.Write(value?.GetInt32() ?? 0); break;
            case 'w': writer.Write(value?.GetByte() ?? 0); break;
            case 'x': writer.Write(value?.GetSByte() ?? 0); break;
            case 'y': writer.Write(value?.GetBoolean() ?? false); break;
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
        // The count is read once, at the start of the loop. Zero or less reads no entry, and the
        // field still gets an empty list.
        for (int left = reader.ReadInt16(); left > 0; left--) list.Add(ReadNested(reader, form.Nested[code - '1']));
        fields.Set(name, list);
    }

    static Dataset ReadNested(FastestBinaryReader reader, MessageForm form)
    {
        Dataset nested = Dataset.FromPool(Dataset.Type.Default);
        // Uses up just the fields of the nested form, so the reader then stands at the next entry
        // or field.
        Read(reader, form, nested);
        return nested;
    }

    static void ReadValue(FastestBinaryReader reader, char code, Dataset fields, string name)
    {
        // Each case has to read the type that WriteValue writes for the same letter, or all fields
        // after it are misread.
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
