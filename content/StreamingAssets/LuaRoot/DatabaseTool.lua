-- Walks, prints and writes tables of data, and reads what was written.
local DatabaseTool = {}

-- The name that the database gives to a dataset.
local NAME = '__name'

local ranks = { number = 1, string = 2 }

local function before(a, b)
    local rank, other = ranks[type(a)] or 3, ranks[type(b)] or 3
    if rank ~= other then return rank < other end
    if rank == 3 then return tostring(a) < tostring(b) end
    return a < b
end

-- Numbers, then texts, then the rest.
local function sorted(t)
    local keys = {}
    for key in next, t do keys[#keys + 1] = key end
    table.sort(keys, before)
    local i = 0
    return function()
        i = i + 1
        local key = keys[i]
        if key ~= nil then return key, t[key] end
    end
end

local function unsorted(t) return next, t end

local function visitorOf(key, visitor)
    local kind = type(key)
    return kind == 'string' and visitor.sVisit
        or kind == 'number' and (key % 1 == 0 and visitor.iVisit or visitor.nVisit)
        or visitor.xVisit
end

-- Tables that the walk is inside of are not entered again.
local function walk(t, visitor, fields, above)
    above[t] = true
    for key, value in fields(t) do
        if key ~= NAME then
            local visit = visitorOf(key, visitor)
            if visit and visit(key, value) then return true end
            if visitor.recursive and type(value) == 'table' and not above[value] and walk(value, visitor, fields, above) then return true end
        end
    end
    above[t] = nil
    return false
end

-- Calls the visitor's functions with each key and value: iVisit for whole numbers, nVisit for other numbers, sVisit for texts,
-- and xVisit for what none of these takes. True: one of them gave true, which ended the walk.
function DatabaseTool.WalkDataset(t, visitor) return walk(t, visitor, sorted, {}) end

-- The same in the order in which Lua holds the fields.
function DatabaseTool.WalkDataset_Default(t, visitor) return walk(t, visitor, unsorted, {}) end

-- Reads the same in Lua and in Python.
local escapes = setmetatable({ ['\n'] = '\\n', ['\r'] = '\\r', ['\t'] = '\\t', ['"'] = '\\"', ['\\'] = '\\\\' }, {
    __index = function(_, character) return ('\\x%02x'):format(character:byte()) end
})

local function quote(text) return '"' .. text:gsub('[%c"\\]', escapes) .. '"' end

local function numberText(number, language, format)
    if number ~= number then return language.nan end
    if number == math.huge then return language.infinity end
    if number == -math.huge then return '-' .. language.infinity end
    if format and number % 1 ~= 0 then return format:format(number) end
    local short = ('%.14g'):format(number)
    return tonumber(short) == number and short or ('%.17g'):format(number)
end

local function plainText(value, language, format)
    local kind = type(value)
    if kind == 'string' then return quote(value) end
    if kind == 'number' then return numberText(value, language, format) end
    if kind == 'boolean' then return language[value] end
    return language.other(value)
end

local function refuse(value) error(('a %s cannot be written as text'):format(type(value)), 0) end

local keywords = {}
for word in ([[and break do else elseif end false for function goto if in local nil not or repeat return then true until while]]):gmatch('%a+') do
    keywords[word] = true
end

local Lua = {
    [true] = 'true', [false] = 'false', nan = '0/0', infinity = '1/0', other = refuse, assign = ' = ', hasLists = true,
    key = function(key, language)
        if type(key) == 'string' and key:find('^[%a_][%w_]*$') and not keywords[key] then return key end
        return '[' .. plainText(key, language) .. ']'
    end
}
local Printed = setmetatable({ other = tostring }, { __index = Lua })
local Python = {
    [true] = 'True', [false] = 'False', nan = 'float("nan")', infinity = 'float("inf")', other = refuse, assign = ': ',
    key = function(key, language) return plainText(key, language) end
}

-- For values with a fraction. Keys are always exact, and so is everything without a format.
local fractionFormat

local function write(out, value, language, layout, indent, above)
    if type(value) ~= 'table' then
        out[#out + 1] = plainText(value, language, fractionFormat)
        return
    end
    if above[value] then
        out[#out + 1] = language.other(value)
        return
    end
    above[value] = true
    local inner, listed, separator = indent .. layout.indent, 0, '{' .. layout.newline
    for key, field in sorted(value) do
        out[#out + 1] = separator .. inner
        separator = layout.separator
        if language.hasLists and key == listed + 1 then
            listed = key
        else
            out[#out + 1] = language.key(key, language) .. (layout.compact and language.assign:gsub(' ', '') or language.assign)
        end
        write(out, field, language, layout, inner, above)
    end
    out[#out + 1] = next(value) == nil and '{}' or layout.newline .. indent .. '}'
    above[value] = nil
end

local function textOf(t, language, skipnewlines, compact)
    local out = {}
    write(out, t, language, {
        compact = compact,
        newline = skipnewlines and '' or '\n',
        indent = (skipnewlines or compact) and '' or '    ',
        separator = skipnewlines and not compact and ', ' or skipnewlines and ',' or ',\n',
    }, '', {})
    return table.concat(out)
end

-- Texts, numbers, booleans and tables of them. A table that holds itself, or a function, is an error.
function DatabaseTool.SerializeTable(t, skipnewlines, campact) return textOf(t, Lua, skipnewlines, campact) end

function DatabaseTool.SerializeTableToPythonDict(t, skipnewlines, campact) return textOf(t, Python, skipnewlines, campact) end

-- The text can do nothing but give the table: it runs without any global.
function DatabaseTool.DeserializeTable(text)
    local t = assert(load('return ' .. text, '=table', 't', {}))()
    if type(t) ~= 'table' then error('the text gives a ' .. type(t) .. ' in place of a table') end
    return t
end

-- Like '%.3f'. An empty one makes numbers exact again.
function DatabaseTool.SetNumberSerializedFormat(format)
    if format == '' then format = nil end
    if format and not tonumber(format:format(0.5)) then error(("'%s' writes no numbers"):format(format)) end
    fractionFormat = format
end

-- Shows also what has no text form.
function DatabaseTool.PrintDataset(t, title)
    print((title and title .. ' = ' or '') .. textOf(t, Printed))
end

return DatabaseTool
