/*
 * Changes the settings row by row and checks where each change arrives, in the stored preferences
 * and in the pages behind the settings. `sections` lists the rows with the value each must leave
 * in the file, and `choose` works a row whatever kind of control it has. The first test goes
 * through the whole table and reads the file once the window is closed. The second moves a few
 * rows while a page is open behind them and watches that page change.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

/** A title, what is chosen there (nothing: the switch is moved), and how it is stored. */
type Row = readonly [title: string, choice: string | null, key: string, stored: unknown];

/**
 * The keys are the sections' names, as on their buttons, and the rows are worked in this order.
 * Stored values are compared with their type, so '60' would not match 60. For a switch the value
 * is the one after a single move, which makes it depend on the default. Two rows may share a key,
 * as those for Saturday and the weekend do: both then carry the value left after the second move,
 * because later entries replace earlier ones when the expected object is built.
 */
const sections: Readonly<Record<string, readonly Row[]>> = {
  软件设置: [
    ['日期选择器风格', '日历视图', 'datePickerStyle', 'calendar'],
    ['日期卡片显示进度', '月进度', 'dateCardPriorityProgress', 'month'],
    ['启动页面', '便签', 'homeTabMode', 'note'],
    ['全天状态', '开', 'formAllDayMode', 'true'],
  ],
  外观设置: [
    ['日期选中形状', '矩形', 'daySelectionShape', 'roundedRect'],
    ['日程块配色', '实色', 'calendarEventColorMode', 1],
    ['日期字号', '较大', 'dayFontSize', 20],
    ['农历字号', '较大', 'lunarFontSize', 13],
    ['日历字体粗细', '较粗', 'calendarFontWeightIndex', 4],
  ],
  日历设置: [
    ['显示天气', null, 'showWeatherInCalendar', true],
    ['显示月份', null, 'showMonthHeader', false],
    ['显示格线', null, 'showTableBorder', false],
    ['显示其他月日期', null, 'showOtherMonthDates', true],
    ['显示三伏三九', null, 'showSanfuShujiuInCalendar', false],
    ['显示多个事件圆点', null, 'enableMultiEventDots', true],
    ['显示已完成待办', null, 'showCompletedTodosInCalendar', false],
    ['淡化过期日程', null, 'dimExpiredEvents', true],
    ['自动吸附', null, 'autoScrollSnap', true],
    ['周视图双击创建日程', null, 'weekViewDoubleTapToCreate', false],
    ['周视图显示描述', null, 'weekViewShowDescription', true],
    ['周视图显示地点', null, 'weekViewShowLocation', false],
    ['周视图显示时间', null, 'weekViewShowTime', false],
    ['年视图显示农历', null, 'yearViewShowLunar', true],
    ['年视图显示休和班', null, 'yearViewShowWorkBadges', false],
    ['显示周数', null, 'showWeeks', false],
    ['周末显示休', null, 'weekendRestShowTypes', ['2']],
    ['周六显示休', null, 'weekendRestShowTypes', ['2']],
    ['每周起始日', '周日', 'weekStart', 7],
    ['日程分类', '家庭', 'defaultEventCalendarId', 'default_category_family'],
  ],
  待办设置: [
    ['默认展开子任务', null, 'todoExpandSubtasksDefault', false],
    ['完成提示音', null, 'todoCompletionSoundEnabled', false],
    ['标题显示行数', '单行', 'todoItemTitleLines', '1'],
    ['提示音样式', '点击', 'todoCompletionSound', 'click'],
    ['待办优先级', '高', 'formPriorityMode', '3'],
    ['待办清单', '工作', 'formListMode', 'work'],
  ],
  便签设置: [
    ['显示模式', '宫格模式', 'noteDisplayMode', 'grid'],
    ['排序方式', '标题字母', 'noteSortMode', 'title'],
    ['卡片预览行数', '3行', 'notePreviewLines', 3],
  ],
  追踪设置: [
    ['显示模式', '宫格模式', 'recordDisplayMode', 'grid'],
    ['默认图表类型', '柱状图', 'recordDefaultChartType', 'bar'],
  ],
  声音与提醒: [
    ['应用通知', null, 'enableAppNotifications', false],
    ['全局持续提醒', null, 'reminder.continuous', true],
    ['普通事件提醒', '1 小时前', 'formReminderMode', '60'],
    ['全天事件提醒', '提前 1 天', 'formReminderModeAllDay', '1d'],
    ['全天事件提醒时间', '20:00', 'allDayReminderHour', 20],
  ],
  桌面小组件: [
    ['隐藏已结束的安排', null, 'widgetHideEndedItems', false],
    ['近期事件显示天数', '7 天', 'upcomingWidgetDays', 7],
    ['时钟显示秒', null, 'widgetShowSeconds', true],
    ['信息组件显示快捷操作', null, 'infoWidgetShowQuickActions', false],
  ],
  智能设置: [
    ['自动监听剪贴板', null, 'autoWatchClipboard', true],
    ['移除文本中的日期', null, 'aiStripDateFromTitle', false],
    ['智能识别输入的日期', null, 'aiSmartDateParseEnabled', false],
  ],
};

/** Chooses a value. Nobody waits for what still moves: there are many rows. */
async function choose(page: Page, title: string, choice: string | null) {
  // The name of a menu's button is the title, a full-width colon and then more, such as the
  // current value. The anchor keeps out buttons that have the title further inside their name.
  const menu = page.getByRole('button', { name: new RegExp(`^${title}：`) });
  const slider = page.getByRole('slider', { name: title });
  if (choice === null) {
    // An event that is dispatched skips the checks of a real click, which would wait until the
    // element is visible and at rest.
    await page.getByRole('switch', { name: title, exact: true }).dispatchEvent('click');
  } else if ((await slider.count()) > 0) {
    // The choice is not read for a slider. End takes it to its highest value, so that is the value
    // its row in the table must expect.
    await slider.press('End');
  } else if ((await menu.count()) > 0) {
    await menu.dispatchEvent('click');
    await page.getByRole('menuitemradio', { name: choice, exact: true }).dispatchEvent('click');
  } else {
    await page
      .getByRole('radiogroup', { name: title })
      .getByRole('radio', { name: choice })
      .dispatchEvent('click');
  }
}

test('each row stores its own setting, also when the window is closed right after it', async () => {
  const app = await startApp();
  const page = await openPage({ app, path: '/gallery/settings/软件设置' });
  // Nobody is there to answer the browser's question about the clipboard, which one of the
  // switches may bring up.
  await page.context().grantPermissions(['clipboard-read']);
  for (const [section, rows] of Object.entries(sections)) {
    await page.getByRole('button', { name: section, exact: true }).click();
    for (const [title, choice] of rows) await choose(page, title, choice);
  }
  // Nothing is awaited between the last choice and this, so a value that was still on its way must
  // reach the file without the page's help.
  await page.close();
  const rows = Object.values(sections).flat();
  const stored = async () => JSON.parse(await readFile(join(app.dataDir, 'preferences.json'), 'utf8'));
  // Other keys in the file are ignored, so a failure points to one of the rows.
  await expect.poll(stored).toMatchObject(Object.fromEntries(rows.map(([, , key, value]) => [key, value])));
});

test('what only a page shows of them follows at once behind the open settings', async () => {
  const app = await startApp();
  const { today } = new SystemClock();
  const start = today.with({ hour: 9 });
  const end = today.with({ hour: 11 });
  const texts = { title: '评审', location: '三楼', description: '带上图纸' };
  await addEvents(app.dataDir, [new CalendarEvent({ ...texts, start, end })]);
  const page = await openPage({ app, width: 1720, height: 1000 });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const view = (name: string) => page.getByRole('radio', { name, exact: true });
  // Whatever `change` checks is checked while the settings are still open, which is what proves
  // that the page behind follows at once. The wait at the end matters for the caller: until the
  // settings are gone, the next press could land on them.
  const inSettings = async (section: string, change: () => Promise<void>) => {
    await page.getByRole('button', { name: '设置', exact: true }).click();
    await page.getByRole('button', { name: section, exact: true }).click();
    await change();
    await page.keyboard.press('Escape');
    await page.getByRole('heading', { name: section }).waitFor({ state: 'hidden' });
  };

  await view('周').click();
  const tile = page.locator('[data-column] li', { hasText: '评审' }).first();
  const tileText = () => tile.innerText();
  // The tile begins with title, place and start, in this order. `\s*` takes the line breaks
  // between them.
  await expect.poll(tileText).toMatch(/评审\s*三楼\s*09:00/);
  await inSettings('日历设置', async () => {
    // Each switch moves once from its default: time and place go, the description comes, and the
    // double press is no longer needed. The anchors in the pattern make sure that neither the time
    // nor the place is left.
    for (const title of ['周视图显示时间', '周视图显示地点', '周视图显示描述', '周视图双击创建日程']) {
      await choose(page, title, null);
    }
    await expect.poll(tileText).toMatch(/^评审\s*带上图纸$/);
    // No city has been chosen in this app, so the page answers the switch with a button to choose
    // one.
    await choose(page, '显示天气', null);
    await page.getByRole('button', { name: /选择城市/ }).waitFor();
    await choose(page, '每周起始日', '周日');
    const smallMonth = page.locator('table[role=grid]').first();
    await expect.poll(() => smallMonth.locator('th[scope=col]').first().innerText()).toBe('日');
  });
  // The week above the hours follows, too, and then goes back.
  await view('3日').click();
  // The strip may hold headings that are out of view, so the first visible one is taken.
  const firstOfStrip = page.locator('table[aria-label=一周] th:visible').first();
  await expect.poll(() => firstOfStrip.innerText()).toBe('周日');
  await inSettings('日历设置', async () => {
    await choose(page, '每周起始日', '周一');
    await expect.poll(() => firstOfStrip.innerText()).toBe('周一');
  });
  await view('周').click();
  // A single press now opens the form, as the double press for new events was switched off above.
  await page.locator('[data-column]').last().click();
  await page.getByLabel('日程标题').waitFor();
  await page.keyboard.press('Escape');

  await view('年').click();
  // `$=` compares the end of the label, so the year does not matter and nothing may follow
  // `texts`. 休 has to be the whole rest at first. With the work marks off and the lunar texts on,
  // 元旦 takes its place.
  const newYear = (texts: string) => page.locator(`td[aria-label$="年1月1日，${texts}"]`).first().waitFor();
  await newYear('休');
  await inSettings('日历设置', async () => {
    await choose(page, '年视图显示休和班', null);
    await choose(page, '年视图显示农历', null);
    await newYear('元旦');
  });

  await page.getByRole('button', { name: '便签', exact: true }).click();
  await page.getByRole('button', { name: '新建便签' }).first().click();
  await page.getByRole('textbox', { name: '便签内容' }).click();
  // The first line of the note serves as its title, so the second is the one to look for in the
  // preview.
  await page.keyboard.type('购物\n牛奶');
  const preview = page.locator('p', { hasText: '牛奶' }).first();
  await preview.waitFor();
  await inSettings('便签设置', async () => {
    await choose(page, '卡片预览行数', '1行');
    // The computed style gives the number of lines as a string.
    await expect.poll(() => preview.evaluate(text => getComputedStyle(text).webkitLineClamp)).toBe('1');
    await choose(page, '显示模式', '宫格模式');
    await expect.poll(() => page.locator('input[aria-label="宫格视图"]').isChecked()).toBe(true);
  });

  await page.getByRole('button', { name: '日程', exact: true }).click();
  await inSettings('软件设置', () => choose(page, '日期选择器风格', '日历视图'));
  await page.getByRole('button', { name: '新建日程' }).last().click();
  // The day depends on when the test runs, so the date buttons are found by the form of their
  // name, which 7月6日 周三 would fit.
  await page
    .getByRole('button', { name: /月\d+日 周/ })
    .first()
    .click();
  await page
    .getByRole('button', { name: /月\d+日 周/ })
    .nth(1)
    .click();
  // A button for the next month belongs to a calendar, so it shows that the picker has the style
  // chosen above.
  await page.getByRole('dialog').last().getByRole('button', { name: '下个月' }).waitFor();
});
