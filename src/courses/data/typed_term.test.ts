/*
 * Checks from which term's first week the weeks in a title count when two terms run side by side,
 * and when the name of that term is given because the title leaves it open.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { courseManagerKey } from './course_manager.ts';
import { Timetable } from './timetable.ts';
import { firstWeekOf, guessedTerm } from './typed_term.ts';

test('a title counts by the weeks of the child that it names, and else says whose weeks they are', async () => {
  await using device = await createTestDevice({ now: DateTime.wall(2027, 3, 15, 10) });
  const services = await startServices(device);
  const termOf = (name: string, day: number) =>
    new Timetable({ uuid: name, name, timezone: '', termStart: DateTime.wall(2027, 3, day) });
  await services.get(courseManagerKey).saveTogether([termOf('哥哥三年级', 1), termOf('妹妹一年级', 8)]);
  // Both terms hold 15 March, so only the words of a title can tell them apart. The last title
  // counts no weeks, so no term is given as guessed.
  const read = (title: string) => [firstWeekOf(services, title)?.day, guessedTerm(services, title)];
  expect(
    ['哥哥第10周周五期中考试', '妹妹第10周周五期中考试', '第10周周五期中考试', '周五考试'].map(read),
  ).toEqual([
    [1, null],
    [8, null],
    [8, '妹妹一年级'],
    [8, null],
  ]);
});
