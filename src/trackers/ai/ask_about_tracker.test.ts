import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { ScriptedSkills } from '../../ai/conversation/fixtures/scripted_skills.ts';
import { SkillError } from '../../ai_client/skill_error.ts';
import { skillsKey } from '../../ai_client/skills.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { foundItemsReviewKey } from '../../events/operations/found_items_review.ts';
import { allAssistantAbilities, noAssistantAbilities } from '../../platform/assistant.ts';
import { itemReminderFireTime } from '../../reminders/plan/fire_time.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { RecordCategory } from '../data/record_category.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { AiRecordInsightSheetState } from './ai_record_insight_sheet.ts';
import { offeredSkills, runTrackerAiSkill } from './ask_about_tracker.tsx';
import { trackerAiSkills } from './tracker_ai_skills.tsx';

let device: TestDevice;
let services: Services;
let skills: ScriptedSkills;
const reviewed: CalendarEvent[] = [];
const item = new RecordCategory({ name: '跑步' });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  reviewed.length = 0;
  skills = new ScriptedSkills();
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10) });
  services = new Services(await startServices(device))
    .provide(skillsKey, skills)
    .provide(foundItemsReviewKey, {
      reviewEvents: async events => void reviewed.push(...events),
      reviewTodos: async () => {},
    });
});
afterEach(() => device.dispose());

const recordsOf = (...values: readonly string[]) =>
  values.map((value, age) => new TrackerRecord({ value, ...recordTimeOf(DateTime.wall(2027, 1, 5 - age)) }));

test('only what the service and the records are good for is offered', () => {
  const { abilities } = services.get(assistantEntryKey);
  const offered = (...values: readonly string[]) =>
    offeredSkills(services, { records: recordsOf(...values) }).map(({ label }) => label);
  abilities.value = noAssistantAbilities;
  expect(offered('')).toEqual(['数据总结', '下次预测']);
  expect(offered('', '3')).toEqual(['数据总结', '下次预测', '趋势分析']);
  abilities.value = allAssistantAbilities;
  expect(offered('3')).toEqual(['数据总结', '习惯建议', '下次预测', '趋势分析', '目标建议']);
});

test('nobody waits for an answer once its sheet is closed, and without records nothing is asked', async () => {
  const [summarize] = trackerAiSkills;
  if (!summarize) return;
  await runTrackerAiSkill(services, { item, records: [] }, summarize);
  expect(services.get(toastCenterKey).toast.value?.text).toMatch('还没有追踪记录');
  expect(skills.asked).toEqual([]);

  const run = runTrackerAiSkill(services, { item, records: recordsOf('3') }, summarize);
  const { skill, body, isStopped } = skills.last;
  expect([skill, body.action, body.recordName, isStopped]).toEqual([
    'analyze-record',
    'summarize',
    '跑步',
    false,
  ]);
  services.get(presenterKey).layers[0]?.dismiss();
  await run;
  expect(skills.last.isStopped).toBe(true);
});

function openSheet(predictedDate: DateTime | null = null) {
  const stop = new AbortController();
  const answer = skills.stream('analyze-record', {}, stop.signal);
  const sheet = new AiRecordInsightSheetState({ services, itemName: '跑步', answer, predictedDate });
  sheet.attach(() => {});
  return { sheet, stop, asked: skills.last };
}

test('an answer is shown while it comes, and what has come stays when it fails', async () => {
  const { sheet, asked } = openSheet();
  asked.say('跑得');
  await expect.poll(() => sheet.text).toBe('跑得');
  expect(sheet.isDone).toBe(false);
  asked.fail(new SkillError('timeout'));
  await expect.poll(() => sheet.isDone).toBe(true);
  expect(sheet).toMatchObject({ text: '跑得', hasFailed: true, reason: '请求超时，请稍后重试。' });

  const { sheet: empty, asked: nothing } = openSheet();
  nothing.end();
  await expect.poll(() => empty.isDone).toBe(true);
  expect(empty.hasFailed).toBe(true);

  const { sheet: closed, stop } = openSheet();
  stop.abort();
  await Promise.resolve();
  expect(closed.hasFailed).toBe(false);
});

test('创建提醒 makes an event that rings, at the earliest today', async () => {
  const table: readonly [hour: number, mode: string, predicted: DateTime | null, expected: string][] = [
    [10, 'same_day', DateTime.wall(2027, 1, 9), '2027-01-09T09:00'],
    [10, 'same_day', null, '2027-01-13T09:00'],
    [8, 'same_day', DateTime.wall(2026, 12, 1), '2027-01-06T09:00'],
    [10, 'same_day', DateTime.wall(2027, 1, 6), '2027-01-07T09:00'],
    [10, '2d', DateTime.wall(2027, 1, 9), '2027-01-07T09:00'],
    [10, '2d', DateTime.wall(2027, 1, 7), '2027-01-07T09:00'],
    [10, 'none', DateTime.wall(2027, 1, 9), '2027-01-09T09:00'],
  ];
  for (const [hour, mode, predicted, expected] of table) {
    device.clock.instant = DateTime.wall(2027, 1, 6, hour).instant;
    services.get(appSettingsKey).change({ formReminderModeAllDay: mode });
    const { sheet } = openSheet(predicted);
    await Promise.all([sheet.createReminder(), sheet.createReminder()]);
    const event = reviewed.at(-1);
    const [reminder] = event?.reminders ?? [];
    const rings = event && reminder && itemReminderFireTime(event, reminder.trigger, event.start, event.end);
    expect.soft([mode, event?.title, rings?.toIso().slice(0, 16)]).toEqual([mode, '跑步', expected]);
  }
  expect(reviewed).toHaveLength(table.length);
});
