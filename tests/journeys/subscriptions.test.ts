/*
 * One subscription is followed from its first fetch through a change to an answer that cannot be
 * read. Each new state of the feed is published before the save, restart or command that is to
 * fetch it, and the page is then watched until it shows the result.
 */
import { expect, test } from 'vitest';
import { FeedServer, feedOf } from '../harness/feed_server.ts';
import { openPage, startApp } from '../harness/journey.ts';

/** A lesson of today, wherever the test runs. */
function lesson(uid: string, title: string): readonly string[] {
  // The Swedish locale writes a date as 2027-01-06; without its hyphens that is 20270106, the form
  // in which iCalendar writes a whole day.
  const today = new Date().toLocaleDateString('sv').replaceAll('-', '');
  return [`UID:${uid}`, `SUMMARY:${title}`, `DTSTART;VALUE=DATE:${today}`];
}

test('a subscribed calendar follows its feed, and keeps its events when there is no answer', async () => {
  await using server = await FeedServer.start();
  // The first character of a title is its UID. 数学 and 数学分析 therefore share 数 and count as one
  // renamed lesson, while 物理 disappears and 化学 is new.
  const publish = (...titles: string[]) =>
    server.publish('/timetable.ics', feedOf(...titles.map(title => lesson(title[0] ?? '', title))), 'moved');
  const app = await startApp();
  const page = await openPage({ app });
  const lessonOf = (title: string) => page.getByRole('region', { name: '当天日程' }).getByText(title);
  await page.getByRole('button', { name: '同意并继续' }).click();

  publish('数学', '物理');
  const address = `${server.url.replace('http', 'webcal')}/timetable.ics`;
  await page.getByRole('button', { name: '添加日历' }).click();
  await page.getByRole('menuitem', { name: '通过网址订阅' }).click();
  await page.getByLabel('日历名称').fill('课表');
  await page.getByRole('textbox', { name: '订阅链接' }).fill(address);
  await page.getByRole('button', { name: '保存' }).click();
  await lessonOf('数学').waitFor();

  publish('数学分析', '化学');
  await app.restart();
  await page.goto(app.url);
  await lessonOf('数学分析').waitFor();
  await lessonOf('物理').waitFor({ state: 'detached' });

  server.publish('/timetable.ics', '', 'login');
  await page.getByText('其他订阅').click();
  const choose = async (name: string) => {
    await page.getByRole('button', { name: '管理课表' }).click();
    await page.getByRole('menuitem', { name, exact: true }).click();
  };
  await choose('更新');
  await page
    .getByText(/日历内容解析失败/)
    .first()
    .waitFor();
  // Counted at once, without polling: the error is already on the page, so events that a failed
  // update removes would be missing here.
  expect(await lessonOf('化学').count()).toBe(1);
  await choose('编辑');
  expect(await page.getByRole('textbox', { name: '订阅链接' }).inputValue()).toBe(address);
});
