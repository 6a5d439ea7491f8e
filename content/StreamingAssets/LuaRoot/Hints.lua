-- Changes the line below the picture from time to time.
local Titles = LuaTinker.DefineClass('PlumeGame.Titles'):smethod('Show')

local hints = {
    { 'It is lantern night: look up into the trees', '今晚是灯笼之夜：抬头看看树上' },
    { 'Lanterns bear wishes: read them, or write one', '走到灯笼旁，读一读心愿，或写下你的' },
    { 'Walk with the arrow keys or W A S D', '用方向键或 W A S D 走动' },
    { 'On lantern night everybody hops a little higher', '灯笼之夜，大家都跳得更高一点' },
}

function main()
    while true do
        for _, hint in ipairs(hints) do
            Titles.Show(hint[1], hint[2])
            sleep(8000)
        end
    end
end
