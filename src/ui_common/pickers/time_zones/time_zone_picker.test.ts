/*
 * Drives the picker's state without rendering it: a search fills `matches`, `zoneAt` turns an
 * index into a row, and `submit` reports a choice through `onChange`. The zone list is a short
 * fixed one, so results and their order can be written out in full.
 */
import { expect, test, vi } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { type TimeZoneOptions, TimeZonePickerState } from './time_zone_picker.ts';

const zoneNames = [
  'America/Los_Angeles',
  'America/New_York',
  'America/St_Johns',
  'Asia/Calcutta',
  'Asia/Shanghai',
  'Asia/Tokyo',
  'Europe/Berlin',
];

/**
 * Loads before it returns, since until then `matches` knows only the chosen and the device's zone.
 * The reference time comes after the options and lies in July, so New York is at UTC-04:00 and St.
 * John's at UTC-02:30.
 */
async function openPicker(options: Partial<TimeZoneOptions> = {}) {
  const onChange = vi.fn();
  const referenceTime = DateTime.utc(2027, 7, 1);
  const listZones = async () => zoneNames;
  const picker = new TimeZonePickerState({ value: '', ...options, referenceTime, listZones, onChange });
  await picker.load();
  const find = (query: string) => {
    picker.find(query);
    return picker.matches;
  };
  return { picker, find, onChange };
}

// A typed offset is padded and compared from the front: "utc-4" becomes "utc-04:". Minutes need
// two digits, so "utc+8:3" is no typed offset and is looked up as plain text, which "utc+08:00"
// does not contain.
test.each([
  ['北京', ['Asia/Shanghai']],
  ['旧金山', ['America/Los_Angeles']],
  ['慕尼黑', ['Europe/Berlin']],
  ['美国', ['America/New_York', 'America/Los_Angeles']],
  ['new york', ['America/New_York']],
  ['Europe/Berlin', ['Europe/Berlin']],
  // The offsets are those of the day that is shown.
  ['utc-4', ['America/New_York']],
  ['GMT-0230', ['America/St_Johns']],
  ['utc+8:3', []],
  ['05:30', ['Asia/Calcutta']],
  ['kolkata', ['Asia/Calcutta']],
])('finds %s', async (query, expected) => {
  const { find } = await openPicker();
  expect(find(query)).toEqual(expected);
});

// The device's zone is also one of the large cities, yet it is listed once, at its first place.
test('the chosen zone comes first, then the device, then the large cities', async () => {
  const { picker, find } = await openPicker({
    value: 'UTC+05:30',
    systemZone: 'Asia/Tokyo',
    currentOffsetText: 'UTC+05:30',
  });
  expect(picker.matches.slice(0, 5)).toEqual([
    'UTC+05:30',
    'Asia/Tokyo',
    'Asia/Shanghai',
    'America/New_York',
    'America/Los_Angeles',
  ]);
  const rows = [0, 1, 3].map(index => {
    const zone = picker.zoneAt(index);
    return `${zone?.title}, ${zone?.subtitle}, ${zone?.offsetText}${zone?.isDaylight ? ' 夏令时' : ''}`;
  });
  expect(rows).toEqual([
    '固定偏移, UTC+05:30, UTC+05:30',
    '系统默认时区, 东京 · Asia/Tokyo, UTC+09:00',
    '纽约, America/New_York, UTC-04:00 夏令时',
  ]);
  expect(find('默认')).toEqual(['Asia/Tokyo']);
  // The title 洛杉矶 does not contain the query, so the subtitle names the place that does.
  find('西雅图');
  expect(picker.zoneAt(0)).toMatchObject({ title: '洛杉矶', subtitle: '西雅图 · America/Los_Angeles' });
});

// The first `submit` has no search and gives the current zone. "america" gives its first match,
// New York; two steps from -1 reach row 1, Los Angeles. The last search finds nothing, so
// `onChange` is called three times, not four.
test('Enter takes what was found, the row of the arrow keys, or leaves the zone', async () => {
  const { picker, find, onChange } = await openPicker({ value: 'Asia/Tokyo' });
  picker.submit();
  find('america');
  picker.submit();
  picker.step(1);
  picker.step(1);
  picker.submit();
  find('火星');
  picker.submit();
  expect(onChange.mock.calls.map(([zone]) => zone)).toEqual([
    'Asia/Tokyo',
    'America/New_York',
    'America/Los_Angeles',
  ]);
  expect(picker.emptyText).toBe('没有匹配的城市或时区');
});
