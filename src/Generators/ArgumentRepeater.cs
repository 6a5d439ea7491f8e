using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Morvek.Generators;

/// <summary>
/// Makes the form for n arguments: whatever names <c>T1</c> or <c>arg1</c> is repeated with T2, arg2 and so on.
/// Repeated are the elements of lists (parameters, arguments, type arguments, tuples), in a nest of lists the innermost, but
/// always whole elements of a collection expression; and type constraints.
/// </summary>
sealed class ArgumentRepeater(int count) : CSharpSyntaxRewriter
{
    public override SeparatedSyntaxList<T> VisitList<T>(SeparatedSyntaxList<T> list) => !list.Any(IsItem)
        ? base.VisitList(list)
        : SyntaxFactory.SeparatedList(list.SelectMany(node => IsItem(node) ? Each(node) : [(T)Visit(node)!]));

    public override SyntaxList<T> VisitList<T>(SyntaxList<T> list) =>
        SyntaxFactory.List(list.SelectMany(node => node is TypeParameterConstraintClauseSyntax && Names(node) ? Each(node) : [(T)Visit(node)!]));

    static bool IsItem(SyntaxNode node) => Names(node) && (node is CollectionElementSyntax || !node.DescendantNodes().Any(IsListWithNames));

    static bool IsListWithNames(SyntaxNode node) => node is ArgumentListSyntax or ParameterListSyntax or CollectionExpressionSyntax && Names(node);

    /// <summary>A name within type arguments counts for their list, not for the node: Action&lt;T1, T2&gt; is one parameter.</summary>
    static bool Names(SyntaxNode node) => node.DescendantTokens(inner => inner is not TypeArgumentListSyntax).Any(token => token.Text is "T1" or "arg1");

    T[] Each<T>(T node) where T : SyntaxNode => Enumerable.Range(1, count).Select(i => (T)new Renamer(i).Visit(node)!).ToArray();

    sealed class Renamer(int number) : CSharpSyntaxRewriter
    {
        public override SyntaxToken VisitToken(SyntaxToken token) => token.Text switch
        {
            "T1" => SyntaxFactory.Identifier($"T{number}"),
            "arg1" => SyntaxFactory.Identifier($"arg{number}"),
            _ => token,
        };
    }
}
