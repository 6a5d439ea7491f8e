// Searches in texts by patterns, as Lua has them. A pattern can need more steps than the universe has seconds, so this matcher asks at each one
// whether the script may go on.
#include <ctype.h>
#include <string.h>
#include "host.h"

enum { MOST_CAPTURES = 32, MOST_LEVELS = 200, ESCAPE = '%' };

// What a capture has in place of a length while it is open, and when it is a place only.
enum { OPEN = -1, PLACE = -2 };

struct search {
    lua_State *L;
    const char *text, *textEnd, *patternEnd;
    int levels, captures;
    struct { const char *start; ptrdiff_t length; } capture[MOST_CAPTURES];
};

static const char *matchFrom(struct search *search, const char *at, const char *pattern);

static unsigned char byteAt(const char *place) { return (unsigned char)*place; }

// The end of the class that begins here: a character, an escaped one, or a set. Texts of Lua have a 0 behind their end.
static const char *endOfClass(struct search *search, const char *pattern)
{
    const char *end = search->patternEnd;
    char first = *pattern++;
    if (first == ESCAPE) {
        if (pattern == end) luaL_error(search->L, "malformed pattern (ends with " LUA_QL("%%") ")");
        return pattern + 1;
    }
    if (first != '[') return pattern;
    if (*pattern == '^') pattern++;
    for (int isFirst = 1; isFirst || *pattern != ']'; isFirst = 0) {   // a bracket that comes first is one to look for
        if (pattern == end) luaL_error(search->L, "malformed pattern (missing " LUA_QL("]") ")");
        if (*pattern++ == ESCAPE && pattern < end) pattern++;
    }
    return pattern + 1;
}

static int isOfKind(int character, int kind)
{
    int is;
    switch (tolower(kind)) {
        case 'a': is = isalpha(character); break;
        case 'c': is = iscntrl(character); break;
        case 'd': is = isdigit(character); break;
        case 'g': is = isgraph(character); break;
        case 'l': is = islower(character); break;
        case 'p': is = ispunct(character); break;
        case 's': is = isspace(character); break;
        case 'u': is = isupper(character); break;
        case 'w': is = isalnum(character); break;
        case 'x': is = isxdigit(character); break;
        case 'z': is = character == 0; break;
        default: return kind == character;
    }
    return isupper(kind) ? !is : is != 0;
}

// The set lies between two brackets, the second of which is at `last`.
static int isInSet(int character, const char *set, const char *last)
{
    int found = 1;
    if (*++set == '^') {
        found = 0;
        set++;
    }
    for (; set < last; set++) {
        if (*set == ESCAPE) {
            if (isOfKind(character, byteAt(++set))) return found;
        }
        else if (set[1] == '-' && set + 2 < last) {
            if (byteAt(set) <= character && character <= byteAt(set + 2)) return found;
            set += 2;
        }
        else if (byteAt(set) == character) return found;
    }
    return !found;
}

static int matchesOne(struct search *search, const char *at, const char *class, const char *classEnd)
{
    host_check(search->L);
    if (at >= search->textEnd) return 0;
    switch (*class) {
        case '.': return 1;
        case ESCAPE: return isOfKind(byteAt(at), byteAt(class + 1));
        case '[': return isInSet(byteAt(at), class, classEnd - 1);
        default: return *class == *at;
    }
}

// As many as there are, then fewer and fewer.
static const char *matchMost(struct search *search, const char *at, const char *class, const char *classEnd)
{
    const char *last = at;
    while (matchesOne(search, last, class, classEnd)) last++;
    for (; last >= at; last--) {
        const char *end = matchFrom(search, last, classEnd + 1);
        if (end) return end;
    }
    return NULL;
}

static const char *matchFewest(struct search *search, const char *at, const char *class, const char *classEnd)
{
    for (;; at++) {
        const char *end = matchFrom(search, at, classEnd + 1);
        if (end || !matchesOne(search, at, class, classEnd)) return end;
    }
}

static const char *openCapture(struct search *search, const char *at, const char *pattern, ptrdiff_t length)
{
    if (search->captures >= MOST_CAPTURES) luaL_error(search->L, "too many captures");
    search->capture[search->captures].start = at;
    search->capture[search->captures++].length = length;
    const char *end = matchFrom(search, at, pattern);
    if (!end) search->captures--;
    return end;
}

static const char *closeCapture(struct search *search, const char *at, const char *pattern)
{
    int i = search->captures - 1;
    while (i >= 0 && search->capture[i].length != OPEN) i--;
    if (i < 0) luaL_error(search->L, "invalid pattern capture");
    search->capture[i].length = at - search->capture[i].start;
    const char *end = matchFrom(search, at, pattern);
    if (!end) search->capture[i].length = OPEN;
    return end;
}

// The same text as an earlier capture, whose digit this is.
static const char *matchCaptured(struct search *search, const char *at, int digit)
{
    int i = digit - '1';
    if (i < 0 || i >= search->captures || search->capture[i].length == OPEN) luaL_error(search->L, "invalid capture index %%%d", i + 1);
    size_t length = (size_t)search->capture[i].length;   // that of a place is longer than any text
    return (size_t)(search->textEnd - at) >= length && memcmp(search->capture[i].start, at, length) == 0 ? at + length : NULL;
}

static const char *matchBalanced(struct search *search, const char *at, const char *pair)
{
    if (pair >= search->patternEnd - 1) luaL_error(search->L, "malformed pattern (missing arguments to " LUA_QL("%%b") ")");
    if (*at != pair[0]) return NULL;
    int open = 1;
    while (++at < search->textEnd) {
        if (*at == pair[1]) {
            if (--open == 0) return at + 1;
        }
        else if (*at == pair[0]) open++;
    }
    return NULL;
}

// Whether a set begins to hold here.
static int isFrontier(struct search *search, const char *at, const char *set, const char *setEnd)
{
    int before = at == search->text ? 0 : byteAt(at - 1);
    return !isInSet(before, set, setEnd - 1) && isInSet(byteAt(at), set, setEnd - 1);
}

// Gives the end of the match, or null.
static const char *matchRest(struct search *search, const char *at, const char *pattern)
{
    while (at && pattern != search->patternEnd) {
        if (*pattern == '(')
            return pattern[1] == ')' ? openCapture(search, at, pattern + 2, PLACE) : openCapture(search, at, pattern + 1, OPEN);
        if (*pattern == ')') return closeCapture(search, at, pattern + 1);
        if (*pattern == '$' && pattern + 1 == search->patternEnd) return at == search->textEnd ? at : NULL;
        if (*pattern == ESCAPE && pattern[1] == 'b') {
            at = matchBalanced(search, at, pattern + 2);
            pattern += 4;
            continue;
        }
        if (*pattern == ESCAPE && pattern[1] == 'f') {
            pattern += 2;
            if (*pattern != '[') luaL_error(search->L, "missing " LUA_QL("[") " after " LUA_QL("%%f") " in pattern");
            const char *end = endOfClass(search, pattern);
            if (!isFrontier(search, at, pattern, end)) return NULL;
            pattern = end;
            continue;
        }
        if (*pattern == ESCAPE && isdigit(byteAt(pattern + 1))) {
            at = matchCaptured(search, at, byteAt(pattern + 1));
            pattern += 2;
            continue;
        }
        const char *end = endOfClass(search, pattern);
        if (!matchesOne(search, at, pattern, end)) {
            if (*end != '*' && *end != '-' && *end != '?') return NULL;
            pattern = end + 1;
            continue;
        }
        if (*end == '*') return matchMost(search, at, pattern, end);
        if (*end == '+') return matchMost(search, at + 1, pattern, end);
        if (*end == '-') return matchFewest(search, at, pattern, end);
        if (*end == '?') {
            const char *found = matchFrom(search, at + 1, end + 1);
            if (found) return found;
            pattern = end + 1;
            continue;
        }
        at++;
        pattern = end;
    }
    return at;
}

static const char *matchFrom(struct search *search, const char *at, const char *pattern)
{
    if (search->levels == MOST_LEVELS) luaL_error(search->L, "pattern too complex");
    search->levels++;
    const char *end = matchRest(search, at, pattern);
    search->levels--;
    return end;
}

static const char *match(struct search *search, const char *at, const char *pattern)
{
    host_check(search->L);
    search->levels = search->captures = 0;
    return matchFrom(search, at, pattern);
}

// Without any capture the first one is all that was found.
static void pushCapture(struct search *search, int i, const char *start, const char *end)
{
    if (i >= search->captures) {
        if (i != 0) luaL_error(search->L, "invalid capture index");
        lua_pushlstring(search->L, start, end - start);
    }
    else if (search->capture[i].length == OPEN) luaL_error(search->L, "unfinished capture");
    else if (search->capture[i].length == PLACE) lua_pushinteger(search->L, search->capture[i].start - search->text + 1);
    else lua_pushlstring(search->L, search->capture[i].start, search->capture[i].length);
}

static int pushCaptures(struct search *search, const char *start, const char *end)
{
    int count = search->captures == 0 && start ? 1 : search->captures;
    luaL_checkstack(search->L, count, "too many captures");
    for (int i = 0; i < count; i++) pushCapture(search, i, start, end);
    return count;
}

static const char *begin(lua_State *L, struct search *search, int text, int pattern)
{
    size_t textLength, patternLength;
    search->L = L;
    search->text = luaL_checklstring(L, text, &textLength);
    const char *first = luaL_checklstring(L, pattern, &patternLength);
    search->textEnd = search->text + textLength;
    search->patternEnd = first + patternLength;
    return first;
}

// Where argument 3 says that the search begins; below 0 it counts from the end. Null: behind the text.
static const char *startOf(struct search *search)
{
    ptrdiff_t length = search->textEnd - search->text, start = luaL_optinteger(search->L, 3, 1);
    if (start < 0) start = -start > length ? 1 : length + start + 1;
    if (start > length + 1) return NULL;
    return search->text + (start > 0 ? start - 1 : 0);
}

static int isPlain(const char *pattern, const char *end)
{
    for (; pattern <= end; pattern += strlen(pattern) + 1)   // there may be zeros in it
        if (strpbrk(pattern, "^$*+?.([%-")) return 0;
    return 1;
}

static int findPlain(struct search *search, const char *start, const char *wanted)
{
    lua_State *L = search->L;
    ptrdiff_t length = search->patternEnd - wanted, places = search->textEnd - start - length + 1;
    const char *end = start + places;
    while (length > 0 && places > 0) {
        host_check(L);
        start = memchr(start, *wanted, places);
        if (!start || memcmp(start, wanted, length) == 0) break;
        places = end - ++start;
    }
    if (!start || places <= 0) {
        lua_pushnil(L);
        return 1;
    }
    lua_pushinteger(L, start - search->text + 1);
    lua_pushinteger(L, start - search->text + length);
    return 2;
}

static int look(lua_State *L, int wantsPlaces)
{
    struct search search;
    const char *pattern = begin(L, &search, 1, 2), *start = startOf(&search);
    if (start && wantsPlaces && (lua_toboolean(L, 4) || isPlain(pattern, search.patternEnd))) return findPlain(&search, start, pattern);
    int isAnchored = *pattern == '^';
    for (const char *end; start && start <= search.textEnd; start = isAnchored ? NULL : start + 1) {
        if (!(end = match(&search, start, pattern + isAnchored))) continue;
        if (!wantsPlaces) return pushCaptures(&search, start, end);
        lua_pushinteger(L, start - search.text + 1);
        lua_pushinteger(L, end - search.text);
        return 2 + pushCaptures(&search, NULL, NULL);
    }
    lua_pushnil(L);
    return 1;
}

static int find(lua_State *L) { return look(L, 1); }
static int matchText(lua_State *L) { return look(L, 0); }

// Upvalues: the text, the pattern, and where the search goes on.
static int matchNext(lua_State *L)
{
    struct search search;
    const char *pattern = begin(L, &search, lua_upvalueindex(1), lua_upvalueindex(2));
    for (const char *start = search.text + lua_tointeger(L, lua_upvalueindex(3)), *end; start <= search.textEnd; start++) {
        if (!(end = match(&search, start, pattern))) continue;
        lua_pushinteger(L, end - search.text + (end == start));
        lua_replace(L, lua_upvalueindex(3));
        return pushCaptures(&search, start, end);
    }
    return 0;
}

static int matchAll(lua_State *L)
{
    luaL_checkstring(L, 1);
    luaL_checkstring(L, 2);
    lua_settop(L, 2);
    lua_pushinteger(L, 0);
    lua_pushcclosure(L, matchNext, 3);
    return 1;
}

static void addText(struct search *search, luaL_Buffer *out, const char *start, const char *end)
{
    size_t length;
    const char *text = lua_tolstring(search->L, 3, &length);
    for (size_t i = 0; i < length; i++) {
        if (text[i] != ESCAPE) {
            luaL_addchar(out, text[i]);
            continue;
        }
        i++;   // at the end of the text there is a 0
        if (text[i] == ESCAPE) luaL_addchar(out, ESCAPE);
        else if (!isdigit(byteAt(text + i))) luaL_error(search->L, "invalid use of " LUA_QL("%c") " in replacement string", ESCAPE);
        else if (text[i] == '0') luaL_addlstring(out, start, end - start);
        else {
            pushCapture(search, text[i] - '1', start, end);
            luaL_addvalue(out);
        }
    }
}

// Argument 3 says what comes in the place of what was found, which stays where that is false or nil.
static void replace(struct search *search, luaL_Buffer *out, const char *start, const char *end)
{
    lua_State *L = search->L;
    int type = lua_type(L, 3);
    if (type == LUA_TFUNCTION) {
        lua_pushvalue(L, 3);
        lua_call(L, pushCaptures(search, start, end), 1);
    }
    else if (type == LUA_TTABLE) {
        pushCapture(search, 0, start, end);
        lua_gettable(L, 3);
    }
    else {
        addText(search, out, start, end);
        return;
    }
    if (!lua_toboolean(L, -1)) {
        lua_pop(L, 1);
        lua_pushlstring(L, start, end - start);
    }
    else if (!lua_isstring(L, -1)) luaL_error(L, "invalid replacement value (a %s)", luaL_typename(L, -1));
    luaL_addvalue(out);
}

static int replaceAll(lua_State *L)
{
    struct search search;
    const char *pattern = begin(L, &search, 1, 2), *at = search.text;
    int type = lua_type(L, 3);
    luaL_argcheck(L, type == LUA_TNUMBER || type == LUA_TSTRING || type == LUA_TFUNCTION || type == LUA_TTABLE, 3,
        "string/function/table expected");
    size_t most = (size_t)luaL_optinteger(L, 4, search.textEnd - at + 1), count = 0;   // below 0: all
    int isAnchored = *pattern == '^';
    luaL_Buffer out;
    luaL_buffinit(L, &out);
    while (count < most) {
        const char *end = match(&search, at, pattern + isAnchored);
        if (end) {
            count++;
            replace(&search, &out, at, end);
        }
        if (end && end > at) at = end;
        else if (at < search.textEnd) luaL_addchar(&out, *at++);
        else break;
        if (isAnchored) break;
    }
    luaL_addlstring(&out, at, search.textEnd - at);
    luaL_pushresult(&out);
    lua_pushinteger(L, count);
    return 2;
}

static const luaL_Reg s_string[] = {
    { "find", find }, { "match", matchText }, { "gmatch", matchAll }, { "gsub", replaceAll }, { NULL, NULL },
};

void host_openpatterns(lua_State *L)
{
    lua_getglobal(L, "string");
    luaL_setfuncs(L, s_string, 0);
    lua_pop(L, 1);
}
