import { clockText, dayText } from '../../src/calendar_core/days/date_texts.ts';
import type { Mail } from '../messages/outgoing.ts';
import { html } from '../shares/markup.ts';
import { timeIn } from '../zone_time.ts';
import type { ReminderContent } from './reported_reminder.ts';

const mostPushed = 200;
const footer = '在 Corvel日历 的“声音与提醒”里可以关闭邮件通知。';

export function reminderMail(content: ReminderContent): Mail {
  const { name, time, facts } = describe(content);
  return {
    subject: time ? `${name} · ${time}` : name,
    text: [name, ...facts, '', footer].join('\n'),
    html: html`<!doctype html><html lang="zh-CN"><body style="font-family:sans-serif;line-height:1.6">
<h1 style="font-size:20px;margin:0 0 8px">${name}</h1>
${facts.map(fact => html`<p style="margin:0">${fact}</p>`)}
<p style="margin:24px 0 0;color:#767676;font-size:13px">${footer}</p>
</body></html>`.text,
  };
}

/** Push services take 4096 bytes at most, and phones show less. */
export function reminderPush(content: ReminderContent) {
  const { name, facts } = describe(content);
  return { title: name.slice(0, mostPushed), body: facts.join('\n').slice(0, mostPushed) };
}

function describe({ title, place, start, isAllDay, zone }: ReminderContent) {
  const name = title.replace(/\s+/g, ' ') || '提醒';
  const begin = start === null ? null : timeIn(zone, start);
  const time = begin && (isAllDay ? `${dayText(begin)} 全天` : `${dayText(begin)} ${clockText(begin)}`);
  const facts = [time && `时间：${time}`, place && `地点：${place}`].filter(
    fact => fact !== null && fact !== '',
  );
  return { name, time, facts };
}
