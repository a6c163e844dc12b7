import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { EventFormState } from '../../editing/event/event_form.ts';
import { TodoFormState } from '../../editing/todo/todo_form.ts';
import { HolidayFormState } from '../../special_days/festivals/editor/holiday_form.ts';
import { SpecialDayFormState } from '../../special_days/form/special_day_form.ts';
import { ShiftPlanFormState } from '../../special_days/shifts/editor/shift_plan_editor.ts';
import { TrackerRecordFormState } from '../../trackers/editor/tracker_record_form.ts';
import { goOn } from './fixtures/go_on.ts';
import leftDrafts from './fixtures/left_drafts.json';
import { formDraftsKey } from './form_drafts.ts';

test('what was left in the forms of the first version is still found', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // The clock is fixed because the event's title holds a relative date: "明早" seen from 30 December
  // is the 31st, the day expected below. Drafts that carry a time are also measured against this
  // clock, and are no longer offered once they are too old.
  await using device = await createTestDevice({ now: DateTime.wall(2026, 12, 30, 12) });
  const services = await startServices(device);
  if (!isJsonObject(leftDrafts)) throw new Error('no drafts');
  for (const [key, draft] of Object.entries(leftDrafts)) {
    // A kept draft can be read from memory at once, so the forms need not wait for the delayed
    // write.
    if (isJsonObject(draft)) services.get(formDraftsKey).keep(key, draft);
  }

  const event = goOn(new EventFormState(services));
  expect([event.title.text, event.description, event.section.dates.start?.day]).toEqual([
    '明早9点跑步',
    '带水',
    31,
  ]);
  await event.save();
  // New items share one offer: the one that was left last comes first.
  const todo = goOn(new TodoFormState(services));
  expect([todo.title.text, ...todo.subTasks.texts]).toEqual(['后天交报告', '附表', '']);
  await todo.save();
  const birthday = goOn(new SpecialDayFormState(services, { kind: 'birthday' }));
  expect(birthday.fields).toMatchObject({
    name: '小林',
    date: { year: 1989, month: 12, day: 24, isLunar: true },
  });
  await birthday.save();
  expect(goOn(new TrackerRecordFormState(services)).texts).toMatchObject({ name: '跑步', value: '3' });
  expect(goOn(new HolidayFormState(services)).fields).toMatchObject({
    name: '厂庆日',
    kind: 'lunar',
    day: 10,
  });
  const shifts = goOn(new ShiftPlanFormState(services));
  expect([shifts.plan.name, shifts.customDays]).toEqual(['急诊', [['20270110', 2]]]);
});
