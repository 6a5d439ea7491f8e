/*
 * Checks which XML XmlNode.TryParse takes and what tree it makes of it. Malformed text and
 * document type definitions must give false and an error.
 */
using System.Linq;

namespace Engine.Tests.Data;

public class XmlNodeTests
{
    [Fact]
    public void Keeps_attributes_and_the_order_of_all_children()
    {
        Assert.True(XmlNode.TryParse("\uFEFF<?xml version=\"1.0\"?>\n<Bank Folder='a&amp;b'> <A x=\"1\"/><!-- c --><B><C/>t</B></Bank>",
            out XmlNode? root, out _));
        Assert.Equal(("Bank", "a&b", null), (root.Name, root["Folder"], root["folder"]));
        // The comment is kept as a child with an empty name, while the blank before A is dropped.
        // Text has an empty name as well.
        Assert.Equal(["A", "", "B"], root.Children.Select(c => c.Name));
        Assert.Equal(["C", ""], root.Children[2].Children.Select(c => c.Name));
        Assert.Equal("t", root.Children[2].Children[1].Text);
    }

    [Theory]
    [InlineData("")]
    [InlineData("<a><b></a>")]
    [InlineData("<!DOCTYPE a [<!ENTITY x SYSTEM 'file:///etc/passwd'>]><a>&x;</a>")]
    public void Refuses_broken_documents_and_type_definitions(string text)
    {
        Assert.False(XmlNode.TryParse(text, out _, out string error));
        Assert.NotEmpty(error);
    }
}
