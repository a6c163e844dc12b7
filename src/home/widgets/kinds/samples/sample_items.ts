/*
 * Holds the colours, the events and the two row builders from which the other samples are put
 * together. sampleItem adds a colour to what sampleRow makes, and sampleEvent reads the events in
 * a circle, so that callers may count on past the end of the list.
 */
import type { Color } from '../../../../ui_common/look/color.ts';
import type { WidgetItem, WidgetRow } from '../widget_content.ts';

export const blue: Color = 0xff4c8ee8;
export const green: Color = 0xff2bae8c;
export const purple: Color = 0xff7067e8;
export const orange: Color = 0xfff0924b;

/** A row of a sample. Its target does not matter, since samples are only looked at. */
export function sampleRow(key: string | number, title: string, time = ''): WidgetRow {
  // Numbers become text, so place 0 gives the key "0". The caller has to keep the keys of one list
  // distinct.
  return { key: String(key), title, time, target: { type: 'event' } };
}

export function sampleItem(key: string | number, title: string, time: string, color: Color): WidgetItem {
  return { ...sampleRow(key, title, time), color };
}

interface SampleEvent {
  readonly title: string;
  readonly time: string;
  readonly dayLabel: string;
  readonly color: Color;
}

/**
 * The order counts: sampleWeek takes numbers 2 and 6 for what lasts all day, and the upcoming
 * sample takes the first four to seven.
 */
export const sampleEvents: readonly SampleEvent[] = [
  { title: '设计评审', time: '09:30', dayLabel: '今天', color: blue },
  { title: '项目讨论', time: '14:00', dayLabel: '今天', color: green },
  { title: '整理本周计划', time: '全天', dayLabel: '今天', color: orange },
  { title: '客户沟通', time: '10:00', dayLabel: '明天', color: purple },
  { title: '阅读计划', time: '19:00', dayLabel: '后天', color: blue },
  { title: '版本发布', time: '15:00', dayLabel: '周五', color: green },
  { title: '周末出行', time: '全天', dayLabel: '周末', color: orange },
  { title: '健身训练', time: '17:30', dayLabel: '周三', color: purple },
  { title: '晚间读书会', time: '20:00', dayLabel: '周四', color: blue },
];

/** The sample event with this number. After the last one they begin anew. */
export function sampleEvent(index: number): SampleEvent {
  // With nine events, 9 gives the first again and 14 the sixth. An index such as -1 or 0.5 finds
  // nothing and ends in the RangeError.
  const event = sampleEvents[index % sampleEvents.length];
  if (!event) throw new RangeError(`No sample event ${index}`);
  return event;
}
