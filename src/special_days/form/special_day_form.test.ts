/*
 * Drives the form state of special days through typing, picking and saving, with services started
 * on a test device, and checks what is stored, told and shown on the calendar. Each test gets its
 * own device and services, whose clock stands at ten in the morning of 30 December 2026. The
 * helpers look up the current services at each call, so a test may reopen the device and go on
 * with them. Most expectations read the calendar entries of whole years, which covers the stored
 * rule, the cancelled days and the title at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent, type EventFields } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { AnniversaryMilestones } from '../../events/special_days/anniversary_milestones.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { pickedDateLabel } from './special_date_captions.ts';
import { SpecialDayFormState } from './special_day_form.ts';
import type { SpecialDayKind } from './special_day_kind.ts';
import { countdownCaption, specialDayPreviewText } from './special_day_preview.ts';

let device: TestDevice;
let services: Services;
/**
 * So late in the year, most days of a year have passed and come next in 2027, while the lunar year
 * is still 2026 until early February.
 */
const today = DateTime.wall(2026, 12, 30);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: today.with({ hour: 10 }) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const events = () => services.get(eventManagerKey);
/**
 * Reads the first event, so a test should hold one event at a time. The cast hides that it is
 * undefined when nothing is stored.
 */
const stored = () => events().events[0] as CalendarEvent;
const told = () => services.get(toastCenterKey).overlayToast.value?.text;
const solar = (year: number, month: number, day: number): PickedDate => {
  return { year, month, day, isLunar: false, isLeapMonth: false };
};
const lunar = (year: number, month: number, day: number, isLeapMonth = false): PickedDate => {
  return { year, month, day, isLunar: true, isLeapMonth };
};

function open(kind: SpecialDayKind, id?: string): SpecialDayFormState {
  return new SpecialDayFormState(services, { kind, id });
}

/**
 * Stores an event directly, past the form, under the fixed id 'day' that the tests open it by.
 * Without special data of its own it gets data that says only the kind.
 */
async function add(type: SpecialDayKind, fields: Partial<EventFields>): Promise<void> {
  const { specialData = new SpecialDateData({ type }) } = fields;
  const categoryId = `default_category_${type}`;
  await events().addEvent(new CalendarEvent({ id: 'day', allDay: true, categoryId, ...fields, specialData }));
}

/** What the calendar shows in these years. */
function shownDays(firstYear: number, lastYear: number): readonly string[] {
  const range = [DateTime.wall(firstYear, 1, 1), DateTime.wall(lastYear, 12, 31)] as const;
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(...range)
    .map(({ title, start }) => `${start?.formatDateKey()} ${title}`);
}

// Each of these days is missing in some years. The twelfth lunar month ends on its 29th in both
// years shown, so the 30th falls on that last day. 29 February becomes 1 March in 2027, and the
// leap fifth month gives way to the ordinary one where a year has none.
test.each([
  ['腊月三十', lunar(0, 12, 30), ['2027-02-05 外婆的生日', '2028-01-25 外婆的生日']],
  ['29 February', solar(0, 2, 29), ['2027-03-01 外婆的生日', '2028-02-29 外婆的生日']],
  ['a leap month', lunar(0, 5, 1, true), ['2027-06-05 外婆的生日', '2028-06-23 外婆的生日']],
])(
  'a birthday without year on %s is right every year, and after its name was corrected',
  async (_, date, days) => {
    const form = open('birthday');
    // The blank at the end must not reach the title, as the expected entries show.
    form.setName('外婆 ');
    form.setYearUnknown(true);
    form.pickDate(date);
    expect(await form.save()).toBe(true);
    expect(shownDays(2027, 2028)).toEqual(days);

    // The id of a single occurrence opens the whole series, so the new name shows in both years.
    // Only the first row really has an occurrence on 5 February; the others are found by the part
    // before the underscores.
    const again = open('birthday', `${stored().id}__2027-02-05`);
    expect(pickedDateLabel(again.fields.date as PickedDate)).toBe(pickedDateLabel(date));
    again.setName('姥姥');
    await again.save();
    expect(shownDays(2027, 2028)).toEqual(days.map(text => text.replace('外婆', '姥姥')));
  },
);

test('a year of birth outlasts the switch, and a birthday without one is refused until it is picked', async () => {
  await add('birthday', {
    title: '老王',
    // Another program has moved the start to this year. The year of birth is still known.
    start: DateTime.wall(2026, 5, 3),
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
    specialData: new SpecialDateData({ type: 'birthday', originYear: 1965 }),
  });
  const form = open('birthday', 'day');
  // Switching back brings the known year 1965 again, and a form whose fields equal the stored ones
  // has nothing unsaved.
  form.setYearUnknown(true);
  form.setYearUnknown(false);
  expect(form.fields.date).toEqual(solar(1965, 5, 3));
  expect(form.hasUnsavedText).toBe(false);

  form.setYearUnknown(true);
  // The new day is picked with year 0, so switching back finds no year to return to. Saving is
  // refused with a toast, and the stored day stays the 3rd.
  form.pickDate(solar(0, 5, 4));
  form.setYearUnknown(false);
  expect([await form.save(), told()]).toEqual([false, '请选择出生年份']);
  expect(stored().start?.day).toBe(3);

  // One day after today. The refusal is told on picking already, without a save.
  form.pickDate(solar(2026, 12, 31));
  expect(told()).toBe('生日不能晚于今天');
  form.pickDate(solar(1965, 5, 4));
  expect(await form.save()).toBe(true);
  expect(shownDays(2027, 2027)).toEqual(['2027-05-04 老王62岁生日']);
});

// The form holds only the new date as a change, and that is laid over the event as stored at the
// time of saving. The title and star written in between therefore survive, and the start keeps its
// hour, nine o'clock.
test('only what was changed is written, on the day as it is stored by then', async () => {
  const exDates = [DateTime.wall(2027, 1, 12)];
  const until = DateTime.wall(2030, 1, 1);
  await add('birthday', {
    title: '爸爸',
    start: DateTime.wall(1960, 1, 12, 9),
    recurrence: new RecurrenceRule({ frequency: 'yearly', until }),
    specialData: new SpecialDateData({ type: 'birthday', originYear: 1960 }),
    exDates,
  });
  const form = open('birthday', 'day');
  form.pickDate(solar(1960, 1, 13));
  await events().saveEvent('day', event => event.copyWith({ title: '老爸', star: true }));
  // The second call comes while the first is still saving and gives false, so the change is
  // written once.
  const [first, second] = await Promise.all([form.save(), form.save()]);
  expect([first, second]).toEqual([true, false]);
  expect(stored()).toMatchObject({ title: '老爸', star: true });
  // The cancelled 12 January 2027 moves to the 13th with the birthday. The rule ends on 1 January
  // 2030, so 13 January 2030 is out and two entries are left.
  expect(stored().start?.toIso()).toContain('1960-01-13T09:00');
  // The cancelled year stays so.
  expect(shownDays(2027, 2031)).toEqual(['2028-01-13 老爸68岁生日', '2029-01-13 老爸69岁生日']);
});

test('a failed save keeps the form, and what was deleted meanwhile can be saved as a new one', async () => {
  await add('countdown', { title: '考试', start: DateTime.wall(2027, 6, 7) });
  const form = open('countdown', 'day');
  form.setName('高考');
  // Only the next change is rejected. The form must then keep its text and leave the saving state,
  // or no later attempt could go through.
  vi.spyOn(events(), 'change').mockRejectedValueOnce(new SqlError('full', 'disk full'));
  expect([await form.save(), form.fields.name, form.isSaving]).toEqual([false, '高考', false]);

  await events().deleteEvent('day');
  // The event is gone, so this save writes nothing but turns the form into one for a new event.
  // The next save then adds it.
  expect([await form.save(), form.isNew]).toEqual([false, true]);
  expect(await form.save()).toBe(true);
  expect(shownDays(2027, 2027)).toEqual(['2027-06-07 高考']);
});

test.each([
  ['12月12日四级考试', '2027-12-12 四级考试'],
  ['下周三交论文', '2027-01-06 交论文'],
])('the words of a countdown give its day: %s', async (text, expected) => {
  const form = open('countdown');
  // The name grows by one character at a time as in real typing, so half-typed dates such as 12月1
  // are read on the way and must not stick. 12 December 2026 has passed, which gives 2027. Today
  // is a Wednesday, and next week's Wednesday is 6 January.
  for (let length = 1; length <= text.length; length++) form.setName(text.slice(0, length));
  expect(await form.save()).toBe(true);
  expect(shownDays(2027, 2027)).toEqual([expected]);
});

test('a day that was picked for a countdown holds whatever is typed', () => {
  const form = open('countdown');
  form.pickDate(solar(2027, 6, 7));
  form.setName('12月12日四级考试');
  expect(form.fields.date).toEqual(solar(2027, 6, 7));
});

test.each(['爸爸的生日是农历1958年三月初八', '爸爸农历1958年三月初八的生日'])(
  'a picked date overrules the words of a name, which go all the same: %s',
  async text => {
    const form = open('birthday');
    form.setName(text);
    expect(form.fields.date).toEqual(lunar(1958, 3, 8));
    form.pickDate(lunar(1958, 3, 9));
    expect(form.hasOwnDate).toBe(true);
    await form.save();
    expect(stored()).toMatchObject({ title: '爸爸的生日', specialData: { originYear: 1958, lunarDay: 9 } });
  },
);

// A date read from the name lives only as long as its words do. Other words replace it, and a name
// without a date clears both the date and the unknown year.
test('the day of words that were typed over is not that of the next birthday', () => {
  const form = open('birthday');
  form.setName('小明农历八月十五');
  device.clock.advance(300);
  expect(services.get(toastCenterKey).spoken.value?.text).toBe('已识别，农历八月十五');
  form.setName('小明10月1日');
  expect([form.fields.date, form.isYearUnknown]).toEqual([solar(0, 10, 1), true]);
  form.setName('小红');
  expect([form.fields.date, form.isYearUnknown]).toEqual([null, false]);
});

test('what was typed outlives the app', async () => {
  const form = open('birthday');
  form.setName('小林');
  form.pickDate(lunar(1989, 12, 24));
  // The draft has to be written before the device is reopened, or the new services might not find
  // it. Both variables are replaced, so the clean-up disposes of the reopened device.
  await services.get(formDraftsKey).finishWrites();
  device = await device.reopen();
  services = await startServices(device);
  const restored = goOn(open('birthday'));
  expect(restored.fields).toMatchObject({ name: '小林', date: lunar(1989, 12, 24) });
  await restored.save();
  // The age counts lunar years: 31 January 2027 still lies in lunar 2026, and 2026 − 1989 = 37.
  expect(shownDays(2027, 2028)).toEqual(['2027-01-31 小林37岁生日', '2028-01-20 小林38岁生日']);
  expect(open('birthday').left?.offered).toBeNull();
});

test('what was left in a form leaves alone what has changed elsewhere since', async () => {
  // Saves an edit from another form of the same event without taking up the draft that was left,
  // which stays on offer for the later goOn.
  const change = async (kind: SpecialDayKind, edit: (form: SpecialDayFormState) => void) => {
    const form = open(kind, 'day');
    edit(form);
    await form.save();
  };
  const specialData = new SpecialDateData({ type: 'birthday', originYear: 1960 });
  await add('birthday', { title: '爸爸', start: DateTime.wall(1960, 1, 12), specialData });
  // Never saved, so this change remains as a draft. Taken up later, it brings only the cover, and
  // the year that was set to unknown meanwhile stays so.
  open('birthday', 'day').change({ coverKey: 'none' });
  await change('birthday', form => form.setYearUnknown(true));
  expect(await goOn(open('birthday', 'day')).save()).toBe(true);
  expect(stored()).toMatchObject({ specialData: { originYear: 0, coverPresetKey: 'none' } });

  await events().deleteEvent('day');
  await add('countdown', { title: '交周报', start: DateTime.wall(2027, 1, 4) });
  open('countdown', 'day').pickDate(lunar(2026, 12, 5));
  await change('countdown', form => form.chooseRepeat('weekly'));
  await goOn(open('countdown', 'day')).save();
  expect(stored()).toMatchObject({ specialData: { isLunar: true }, recurrence: { frequency: 'weekly' } });
});

test('reminders of a birthday with an hour of birth are shown as from midnight', async () => {
  const form = open('birthday');
  const texts = (shown: SpecialDayFormState) =>
    shown.fields.reminders.map(({ trigger }) => describeReminder(trigger, true));
  expect(texts(form)).toEqual(['当天上午9点']);
  await add('birthday', {
    title: '妹妹',
    start: DateTime.wall(1998, 8, 1, 10),
    reminders: form.fields.reminders,
    specialData: new SpecialDateData({ type: 'birthday', originYear: 1998 }),
  });
  const edited = open('birthday', 'day');
  // The reminder is stored nine hours after the start, and the start is at ten, which makes seven
  // in the evening. Setting nine in the morning gives 9 − 10 = −1 hour, stored as one hour before
  // the start, in microseconds.
  expect(texts(edited)).toEqual(['当天晚上7点']);
  edited.change({ reminders: form.fields.reminders });
  await edited.save();
  expect(stored().reminders?.[0]?.trigger).toMatchObject({ type: 'beforeStart', offset: 3_600_000_000 });
  expect(texts(open('birthday', 'day'))).toEqual(['当天上午9点']);
});

test('an anniversary takes in the milestone that is still being typed', async () => {
  const form = open('anniversary');
  form.setName('旅行');
  form.pickDate(solar(2024, 4, 20));
  const { milestoneSection: section } = form;
  // Without a yearly return and without a milestone there would be nothing to show, so saving is
  // refused.
  section.change({ enabled: true, annual: false });
  expect([await form.save(), told()]).toEqual([false, '请添加至少一个纪念日期，或关闭天数纪念']);

  section.openNodeForm(null);
  section.type({ days: '0', name: '千日' });
  expect(await form.save()).toBe(false);
  expect(section.form?.error).toBe('请输入 1–36500 之间的天数');
  // The name typed before stays, and saving takes in the open milestone without a submit. Since
  // the anniversary does not return, it gets no rule and no reminders of its own. 1000 days after
  // 20 April 2024 is 15 January 2027.
  section.type({ days: '1000' });
  expect(await form.save()).toBe(true);
  expect(stored()).toMatchObject({ recurrence: null, reminders: [] });
  expect(shownDays(2027, 2027)).toEqual(['2027-01-15 旅行 · 千日（满1000天）']);
});

test('a milestone that is being typed outlives the form, of a new anniversary and of a stored one', async () => {
  const form = open('anniversary');
  form.setName('旅行');
  form.pickDate(solar(2024, 4, 20));
  form.milestoneSection.change({ enabled: true });
  form.milestoneSection.openNodeForm(null);
  form.milestoneSection.type({ days: '1000', name: '千日' });
  expect(await goOn(open('anniversary')).save()).toBe(true);
  expect(shownDays(2027, 2027)[0]).toBe('2027-01-15 旅行 · 千日（满1000天）');

  const { milestoneSection } = open('anniversary', stored().id);
  // Merely opening a stored milestone leaves no draft. Only typing does, and the days that were
  // not touched stay 1000.
  milestoneSection.openNodeForm({ days: 1000, label: '千日' });
  expect(open('anniversary', stored().id).left?.offered).toBeNull();
  milestoneSection.type({ name: '一千天' });
  await goOn(open('anniversary', stored().id)).save();
  expect(shownDays(2027, 2027)[0]).toBe('2027-01-15 旅行 · 一千天（满1000天）');
  expect(open('anniversary', stored().id).left?.offered).toBeNull();
});

test('milestones that were typed in a form stand among those that were added elsewhere since', async () => {
  const first = { days: 100, label: '百日' };
  const anniversary = new AnniversaryMilestones({ enabled: true, nodes: [first] }).toJson();
  const specialData = new SpecialDateData({ type: 'anniversary', originYear: 2024, anniversary });
  await add('anniversary', { title: '旅行', start: DateTime.wall(2024, 4, 20), specialData });
  const addDay = (days: number, label: string) => {
    const form = open('anniversary', 'day');
    form.milestoneSection.openNodeForm(null);
    form.milestoneSection.type({ days: String(days), name: label });
    form.milestoneSection.submitNodeForm();
    return form;
  };
  // This form knows the milestones 100 and 1000 but not the 500 saved by the other one. Both the
  // restored draft and the later save are merged with what is stored, in order of days.
  const left = addDay(1000, '千日');
  await addDay(500, '五百天').save();
  const labels = () => goOn(open('anniversary', 'day')).fields.milestones.nodes.map(({ label }) => label);
  expect(labels()).toEqual(['百日', '五百天', '千日']);
  await left.save();
  expect(labels()).toEqual(['百日', '五百天', '千日']);
});

// The picked date only says from when the rule counts. 4 January 2027 is a Monday, so a rule for
// Wednesdays starts on the 6th. Lunar days count within the lunar month: from its first day, 8
// January, the 15th is 22 January.
test.each([
  ['每周', solar(2027, 1, 4), { weeklyDays: ['we'] }, '从2027年1月4日起 · 每周三', '2027-01-06'],
  ['每月', solar(2027, 2, 1), { monthlyDays: [-1] }, '从2027年2月1日起 · 每月最后一天', '2027-02-28'],
  [
    '每月, lunar',
    lunar(2026, 12, 1),
    { monthlyDays: [15] },
    '从农历2026年 腊月初一起 · 每月十五',
    '2027-01-22',
  ],
] as const)(
  'a countdown %s begins on the first day of its rule',
  async (_, date, changes, caption, first) => {
    const form = open('countdown');
    form.setName('交周报');
    form.pickDate(date);
    form.chooseRepeat('weeklyDays' in changes ? 'weekly' : 'monthly');
    form.changeRepeat(changes);
    expect(countdownCaption(form.fields, form.event)).toBe(caption);
    // An end by date without a date is refused. Taking the end away again makes the form ready to
    // save.
    form.changeRepeat({ endMode: 'until' });
    expect([await form.save(), told()]).toEqual([false, '请选择截止日']);
    form.changeRepeat({ endMode: null });
    await form.save();
    expect(stored().start?.formatDateKey()).toBe(first);
    expect(open('countdown', stored().id).fields.repeat).toMatchObject(changes);
  },
);

test('a repeat that the form does not show stays when the date changes, and cancelled days go along', async () => {
  // Every ten days, five times: 1, 11, 21 and 31 January and 10 February, with the 11th cancelled.
  // One day later the cancelled day is the 12th. It still counts among the five, so four are
  // shown.
  const daily = new RecurrenceRule({ frequency: 'daily', interval: 10, count: 5 });
  const start = DateTime.wall(2027, 1, 1);
  await add('countdown', { title: '喂鱼', start, recurrence: daily, exDates: [DateTime.wall(2027, 1, 11)] });
  const form = open('countdown', 'day');
  expect(form.fields.repeat.choice).toBeNull();
  form.pickDate(solar(2027, 1, 2));
  await form.save();
  expect(shownDays(2027, 2027)).toEqual([
    '2027-01-02 喂鱼',
    '2027-01-22 喂鱼',
    '2027-02-01 喂鱼',
    '2027-02-11 喂鱼',
  ]);
});

// Today itself counts as next, so who was born on 30 December 1990 turns 36, but a day earlier
// means 37 in 2027. An anniversary whose first day is still to come has no text.
test.each([
  ['birthday', solar(1990, 12, 30), '下次将满 36 岁'],
  ['birthday', solar(1990, 12, 29), '下次将满 37 岁'],
  ['anniversary', solar(2020, 12, 30), '下次第 6 周年'],
  // In this year, the lunar day lies in January of the next.
  ['anniversary', lunar(2020, 12, 24), '下次第 6 周年'],
  ['anniversary', solar(2026, 12, 31), null],
  ['countdown', solar(2026, 12, 30), '就是今天！'],
  ['countdown', solar(2026, 12, 29), '已经 1 天'],
  ['countdown', solar(2026, 12, 31), '还有 1 天'],
] as const)('beside a %s stands what is next', (kind, date, text) => {
  const form = open(kind);
  form.pickDate(date);
  expect(form.event && specialDayPreviewText(form.event, today)).toBe(text);
});
