/*
 * Turns the body of a frame into named values and back, led by the field list of a MessageForm.
 * Session passes a received body to the static Read and takes the values out with Text, Number and
 * Inner. For an answer it fills a new Message through the indexer, and Frames calls ToBytes when
 * that message goes out. Reading and writing walk the same sequence from Fields, so the order in
 * the form is the order of the bytes.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using NetProto;

namespace DevServer;

/// <summary>
/// A message as the server reads and writes it. It shares nothing but the list of forms with the game: a fault on one side shows on the other.
/// </summary>
sealed class Message(MessageForm form)
{
    readonly Dictionary<string, object> _values = [];

    internal Message(string name) : this(MessageForms.ByName[name]) { }

    internal MessageForm Form => form;

    /// <summary>
    /// A field name that the form lacks fails here, where the message is filled. A field that was
    /// forgotten shows only in ToBytes, where Value throws.
    /// </summary>
    internal object this[string field]
    {
        set => _values[field] = Fields(form).Any(known => known.Name == field) ? value
            : throw new ArgumentException($"the message {form.Name} has no field '{field}'");
    }

    internal object Value(string field) =>
        _values.TryGetValue(field, out object? value) ? value : throw new KeyNotFoundException($"the message {form.Name} holds nothing named '{field}'");

    internal string Text(string field) => (string)Value(field);

    /// <summary>
    /// Numbers are boxed in the type of their field, and unboxing a byte as a long would throw;
    /// Convert takes either.
    /// </summary>
    internal long Number(string field) => Convert.ToInt64(Value(field));

    internal Message Inner(string field) => (Message)Value(field);

    /// <summary>Throws an <see cref="InvalidDataException"/> unless the bytes are just this message.</summary>
    internal static Message Read(MessageForm form, byte[] body)
    {
        using var reader = new BinaryReader(new MemoryStream(body));
        try
        {
            Message read = Read(form, reader);
            // Bytes left over mean that sender and form disagree about the fields, even though
            // each value could be read.
            return reader.BaseStream.Position == body.Length ? read
                : throw new InvalidDataException($"{form.Name} has {body.Length} bytes, {reader.BaseStream.Position} are read");
        }
        catch (Exception fault) when (fault is EndOfStreamException or DecoderFallbackException)
        {
            throw new InvalidDataException($"{form.Name} is damaged: {fault.Message}", fault);
        }
    }

    internal byte[] ToBytes()
    {
        var bytes = new MemoryStream();
        Write(new BinaryWriter(bytes));
        return bytes.ToArray();
    }

    static Message Read(MessageForm form, BinaryReader reader)
    {
        var read = new Message(form);
        foreach (var (name, isList, type) in Fields(form))
        {
            if (!isList)
            {
                read[name] = ReadValue(form, type, reader);
                continue;
            }
            var list = new List<object>();
            // The count comes first, in two bytes, little-endian: 03 00 announces three values.
            for (int count = reader.ReadUInt16(); count > 0; count--) list.Add(ReadValue(form, type, reader));
            read[name] = list;
        }
        return read;
    }

    /// <summary>
    /// A digit picks a nested form, counted from 1: '1' is Nested[0]. Its fields follow directly,
    /// with no length before them.
    /// </summary>
    static object ReadValue(MessageForm form, char type, BinaryReader reader) => type switch
    {
        'n' => new UTF8Encoding(false, true).GetString(ReadExactly(reader, reader.ReadUInt16())),
        'r' => reader.ReadInt64(),
        't' => reader.ReadInt32(),
        'w' => reader.ReadByte(),
        'x' => reader.ReadSByte(),
        'y' => reader.ReadByte() != 0,
        _ => Read(form.Nested[type - '1'], reader),
    };

    /// <summary>
    /// ReadBytes returns fewer bytes at the end of the stream and does not throw. The exception
    /// makes a text that is cut short count as damage.
    /// </summary>
    static byte[] ReadExactly(BinaryReader reader, int count)
    {
        byte[] bytes = reader.ReadBytes(count);
        return bytes.Length == count ? bytes : throw new EndOfStreamException();
    }

    void Write(BinaryWriter writer)
    {
        foreach (var (name, isList, type) in Fields(form))
        {
            if (!isList)
            {
                WriteValue(type, Value(name), writer);
                continue;
            }
            // Both arrays and lists are ICollection, so a caller may set either.
            var list = (System.Collections.ICollection)Value(name);
            writer.Write((ushort)list.Count);
            foreach (object value in list) WriteValue(type, value, writer);
        }
    }

    static void WriteValue(char type, object value, BinaryWriter writer)
    {
        switch (type)
        {
            case 'n':
                byte[] text = Encoding.UTF8.GetBytes((string)value);
                writer.Write((ushort)text.Length);
                writer.Write(text);
                break;
            case 'r': writer.Write(Convert.ToInt64(value)); break;
            case 't': writer.Write(Convert.ToInt32(value)); break;
            case 'w': writer.Write(Convert.ToByte(value)); break;
            case 'x': writer.Write(Convert.ToSByte(value)); break;
            case 'y': writer.Write((bool)value ? (byte)1 : (byte)0); break;
            default: ((Message)value).Write(writer); break;
        }
    }

    /// <summary>
    /// The last part holds one type letter per name, and '$' marks a list: "$m_list,m_count,1t"
    /// gives m_list as a list of '1' and m_count as a single 't'.
    /// </summary>
    static IEnumerable<(string Name, bool IsList, char Type)> Fields(MessageForm form)
    {
        string[] parts = form.Fields.Split(',');
        for (int i = 0; i < parts.Length - 1; i++) yield return (parts[i].TrimStart('$'), parts[i][0] == '$', parts[^1][i]);
    }
}
