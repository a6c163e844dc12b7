/*
 * Both journeys go through the settings of a term and then look at what the week shows. The first
 * one creates a term by keyboard and changes its first period, with a resize and a stray click
 * before anything is saved. The second one removes a period from the demo timetable and then lays
 * changes for one week and for all later weeks over the same lesson, so each step there builds on
 * the one before.
 */
import { expect, test } from 'vitest';
import { desktop, openPage, phone, startApp } from '../harness/journey.ts';

test('a new term needs only a name, and what is changed in it is not lost by a slip', async () => {
  const page = await openPage({ app: await startApp() });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '工具箱', exact: true }).click();
  await page.getByRole('button', { name: '课程表', exact: true }).click();
  // Two quick clicks must still give one dialog; a second one left behind would break the count of
  // zero after saving.
  await page.getByRole('button', { name: '手动创建学期' }).dblclick();
  // What is typed goes to whatever has the focus, so the name field must hold it before the first
  // key.
  await page.getByRole('textbox', { name: '学期名称' }).and(page.locator(':focus')).waitFor();
  await page.keyboard.type('三年级');
  await page.keyboard.press('Enter');
  await page.getByText('课表设置已保存').waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);

  await page.getByRole('button', { name: '三年级，选择课程表' }).click();
  await page.getByRole('button', { name: '当前学期设置' }).click();
  const first = page.getByRole('textbox', { name: '第 1 节名称' });
  await first.fill('早读');
  await page.getByRole('button', { name: '第 1 节开始时间 08:00' }).click();
  await page.getByRole('listbox', { name: '时' }).and(page.locator(':focus')).waitFor();
  // The keys choose 07 in the hours, move on to the minutes and choose 50. The end is never
  // touched, yet 08:35 is expected: 45 minutes after 07:50.
  for (const key of ['7', 'Tab', '5', '0', 'Enter']) await page.keyboard.press(key);
  await page.getByRole('button', { name: '第 1 节结束时间 08:35' }).waitFor();
  await page.setViewportSize(phone);
  await page.setViewportSize(desktop);
  // The click at x = 20 must fall beside the editor. It waits until the layout is wide again and
  // the field stands to the right of x = 100.
  await expect.poll(async () => (await first.boundingBox())?.x).toBeGreaterThan(100);
  await page.mouse.click(20, 400);
  await page.getByRole('button', { name: '继续编辑' }).click();
  expect(await first.inputValue()).toBe('早读');
  await page.getByRole('button', { name: '保存' }).click();
  await page.getByText('早读').waitFor();
});

test('lessons keep their hours when a period goes, and one that is cancelled comes back', async () => {
  const page = await openPage({ app: await startApp({ demo: true }), hasOwnClock: true });
  // The time is set before the reload, so that the app starts on Wednesday, the 6th of January,
  // and opens that week.
  await page.clock.install({ time: '2027-01-06T10:10:00+08:00' });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '工具箱', exact: true }).click();
  await page.getByRole('button', { name: '课程表', exact: true }).click();
  await page.getByRole('button', { name: '选择课程表' }).click();
  await page.getByRole('button', { name: '当前学期设置' }).click();
  await page.getByRole('button', { name: '删除第 1 节' }).click();
  await page.getByRole('button', { name: '保存' }).click();
  await page.getByText('课表设置已保存').waitFor();

  // The pattern has no end, so without a room it matches 202, 203 and 204 alike. The hours are
  // part of it, so each match also shows that the lesson did not move when the first period was
  // deleted.
  const lessonOn = (day: string, room = '') =>
    page
      .getByRole('list', { name: day })
      .getByRole('button', { name: new RegExp(`^物理 第4节 10:55—11:40 高志航 实验楼${room}`) });
  const lesson = lessonOn('1月6日 周三');
  const adjust = async (scope: string, action: string, room?: string) => {
    await lesson.click();
    const details = page.getByRole('dialog', { name: '物理' });
    await details.getByText('10:55—11:40').waitFor();
    await details.getByRole('button', { name: '调课 / 停课' }).click();
    await page.getByRole('radio', { name: scope }).click();
    await page.getByRole('radio', { name: action }).click();
    if (room) await page.getByRole('textbox', { name: '新教室' }).fill(room);
    await page.getByRole('button', { name: '确认' }).click();
  };
  await adjust('仅本次', '停课');
  await expect.poll(() => lesson.count()).toBe(0);
  await page.getByRole('button', { name: '撤销' }).click();
  await adjust('本周以后', '调课', '实验楼 203');
  await lessonOn('1月6日 周三', ' 203').waitFor();
  // The change for one week lies over the one that holds from this week on: the 6th shows 204, the
  // 13th keeps 203, and the 30th of December still has 202.
  await adjust('仅本次', '临时覆盖', '实验楼 204');
  await lessonOn('1月6日 周三', ' 204').waitFor();
  expect(await lessonOn('1月13日 周三', ' 203').count()).toBe(1);
  expect(await lessonOn('12月30日 周三', ' 202').count()).toBe(1);

  // A lesson is restored also long after the message has gone.
  await adjust('仅本次', '停课');
  await expect.poll(() => lesson.count()).toBe(0);
  await page.getByRole('button', { name: /^物理 \d 个时段/ }).click();
  await page.getByRole('button', { name: '恢复上课，第19周 · 1月6日 周三已停课' }).click();
  await page.getByRole('button', { name: '保存' }).click();
  // The room is 203 and not 204: the restored lesson follows the lasting change, not the one made
  // for this week alone.
  await lessonOn('1月6日 周三', ' 203').waitFor();
});
