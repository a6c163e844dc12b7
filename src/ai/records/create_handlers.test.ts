import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { ScriptedChat } from '../conversation/fixtures/scripted_chat.ts';
import { withTick } from '../items/ticked_items.ts';
import { importRecordDrafts, replaceDraft } from './record_drafts.ts';
import { matchKnownRecordName } from './record_names.ts';

let device: TestDevice;
let services: Services;
let talk: ScriptedChat;

beforeAll(async () => {
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10) });
  services = await startServices(device);
});
afterAll(() => device.dispose());
beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  talk = new ScriptedChat(services);
});

test('A note is stored at once, unless there is nothing to store', async () => {
  const notes = services.get(noteManagerKey);
  const ask = (answer: unknown) => talk.ask('记一下', { action: 'create_note' }, { 'extract-note': answer });
  expect(await ask({ title: ' ' })).toEqual(['没有识别到可保存的便签内容。']);
  expect(notes.notes).toEqual([]);
  const answer = {
    id: '1',
    content: '车位 *B2*\n\n<17> http://a.cn/x_y_z',
    related_date: '2027-02-30',
    tag: ' 车 ',
  };
  expect(await ask(answer)).toEqual([
    '### 已保存到便签\n- 标题：车位 \\*B2\\*\n- 标签：车\n- 摘要：车位 \\*B2\\* <17> <http://a.cn/x_y_z>',
    '去看看便签',
  ]);
  expect(notes.notes).toMatchObject([
    {
      title: '车位 *B2*',
      content: '<p>车位 *B2*</p><p>&lt;17&gt; http:&#47;&#47;a.cn&#47;x_y_z</p>',
      tag: '车',
      date: null,
    },
  ]);
});

test('Records are stored once the user says so, in the tracker that is meant', async () => {
  const trackers = services.get(recordManagerKey);
  await trackers.createRecord(new TrackerRecord({ name: '跑步', year: 2027, month: 1, day: 1 }));
  const records = [
    { id: '1', name: '跑步！', value: 5, unit: '公里', record_at: '2027-01-05T07:05:00' },
    { name: '冥想', record_at: '昨天' },
    { name: '喝水', value: '1', unit: '杯' },
    { name: ' ' },
  ];
  await talk.ask('记一下', { action: 'create_record' }, { 'extract-record': { records } });
  const card = talk.card('recordListImport');
  expect(card.content.text).toBe('我整理出了3条追踪记录');
  const [, meditation, water] = card.content.records;
  if (meditation) replaceDraft(card, meditation.id, meditation.copyWith({ name: '冥 想', desc: '睡前' }));
  if (water) card.change(withTick(card.content, water.id));
  expect(trackers.records).toHaveLength(1);

  await Promise.all([importRecordDrafts(services, card), importRecordDrafts(services, card)]);
  await importRecordDrafts(services, card);
  const shown = trackers.records.map(({ name, value, unit, desc, time }) =>
    [name, value + unit, desc, time.toIso().slice(5, 16)].filter(Boolean).join(' '),
  );
  expect(shown).toEqual(['跑步 01-01T00:00', '跑步 5公里 01-05T07:05', '冥 想 睡前 01-06T10:00']);
  expect(trackers.categoryByName('冥 想').isCheckIn).toBe(true);
  expect(talk.texts.at(-1)).toBe('去看看追踪');
});

test.each([
  ['跑步！', '跑步'],
  ['晨跑步', '跑步'],
  ['KM', 'k m'],
  ['读书', '读书'],
  ['！', '！'],
])('the tracker of %s is %s', (name, expected) => {
  expect(matchKnownRecordName(name, ['/', 'k m', '体重', '跑步'])).toBe(expected);
});

test('Special days are stored at once, and one without a real date is named', async () => {
  const { events: before } = services.get(eventManagerKey);
  const shown = () =>
    services
      .get(eventManagerKey)
      .events.filter(event => !before.includes(event))
      .map(({ title, start, specialData, recurrence }) =>
        [title, specialData?.type, start?.formatDateKey(), specialData?.originYear, recurrence?.frequency]
          .filter(Boolean)
          .join(' '),
      );
  const ask = (...days: readonly object[]) =>
    talk.ask('记一下', { action: 'create_birthday' }, { 'extract-special-event': days });
  const mother = {
    ...{ id: 'x', type: 'birthday', title: '妈妈的生日', date: '2027-09-15', no_year: true },
    ...{ is_lunar: true, lunar_month: 8, lunar_day: 15 },
  };
  const unreal = { type: 'birthday', title: '小明', date: '2027-02-30' };
  expect(await ask(unreal)).toEqual(['这次没认出有效的日期信息，换个说法我再试试。']);
  expect(shown()).toEqual([]);
  const rows = await ask(
    mother,
    { type: 'birthday', title: '爸爸', date: '1965-03-05', origin_year: 1965 },
    { type: 'birthday', title: '小林', date: '2027-05-03' },
    { type: 'anniversary', title: '结婚纪念日', date: '2027-10-01', origin_year: 2020 },
    // Without a year, nobody knows how many years it has been.
    { type: 'anniversary', title: '相识', date: '2027-10-02', no_year: true },
    { type: 'exam', title: '高考', date: '2027-06-07' },
    unreal,
  );
  expect(rows).toEqual([
    '我提取了6条特殊日期信息，并已成功创建',
    '没有认出这些的日期，请再说一次：小明',
    '去看看全部生日',
    '去看看全部纪念日',
    '去看看全部倒数日',
  ]);
  expect(shown()).toEqual([
    '妈妈 birthday 2026-09-25 yearly',
    '爸爸 birthday 1965-03-05 1965 yearly',
    '小林 birthday 2027-05-03 yearly',
    '结婚 anniversary 2020-10-01 2020 yearly',
    '相识 anniversary 2027-10-02 yearly',
    '高考 countdown 2027-06-07 2027',
  ]);
});
