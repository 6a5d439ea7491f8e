using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.IO;
using System.Xml;

namespace Engine;

/// <summary>An element, text or comment of an XML document, in the order of the file.</summary>
public sealed class XmlNode
{
    readonly List<XmlNode> _children = [];
    readonly Dictionary<string, string> _attributes = [];

    XmlNode(string name, string text) => (Name, Text) = (name, text);

    /// <summary>Empty for texts and comments.</summary>
    public string Name { get; }

    /// <summary>Empty for elements, whose text is among their children.</summary>
    public string Text { get; }

    public bool IsElement => Name.Length > 0;
    public IReadOnlyList<XmlNode> Children => _children;
    public IReadOnlyDictionary<string, string> Attributes => _attributes;

    /// <summary>The value of an attribute; null when it is not there.</summary>
    public string? this[string attribute] => _attributes.GetValueOrDefault(attribute);

    /// <summary>
    /// The root element of a document. Document type definitions are refused: they can name other files and grow a small file
    /// without end.
    /// </summary>
    public static bool TryParse(string text, [NotNullWhen(true)] out XmlNode? root, out string error)
    {
        (root, error) = (null, "");
        try
        {
            using var reader = XmlReader.Create(new StringReader(text.TrimStart('\uFEFF')), new XmlReaderSettings
            {
                DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null, IgnoreWhitespace = true, IgnoreProcessingInstructions = true,
            });
            root = Read(reader);
        }
        catch (XmlException e)
        {
            error = e.Message;
        }
        return root != null;
    }

    static XmlNode? Read(XmlReader reader)
    {
        var open = new Stack<XmlNode>();
        XmlNode? root = null;
        while (reader.Read())
        {
            if (reader.NodeType == XmlNodeType.EndElement) open.Pop();
            else if (reader.NodeType == XmlNodeType.Element)
            {
                var element = new XmlNode(reader.Name, "");
                root ??= element;
                if (open.TryPeek(out XmlNode? parent)) parent._children.Add(element);
                if (!reader.IsEmptyElement) open.Push(element);
                while (reader.MoveToNextAttribute()) element._attributes[reader.Name] = reader.Value;
            }
            else if (open.TryPeek(out XmlNode? parent) && reader.NodeType is XmlNodeType.Text or XmlNodeType.CDATA or XmlNodeType.Comment)
                parent._children.Add(new XmlNode("", reader.Value));
        }
        return root;
    }
}
