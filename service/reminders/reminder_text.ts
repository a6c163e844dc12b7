/*
 * Puts what a reminder says into a mail or a push. Both start from describe, which words the
 * content for the moment given as now, so a sending that comes late tells the time as it stands
 * then. The mail carries the same lines twice, as plain text and as HTML, and the push is cut to
 * length.
 */
import { beginText, reminderLines } from '../../src/calendar_core/time/reminder_lines.ts';
import type { Mail } from '../messages/outgoing.ts';
import { html } from '../shares/markup.ts';
import { rulesOf } from '../zone_time.ts';
import { beginOf, type ReminderContent } from './reported_reminder.ts';

/**
 * Counts UTF-16 units, of which each takes at most 3 bytes in UTF-8. Title, body and told.body
 * thus come to 1800 bytes at most before escapes, which leaves room below 4096.
 */
const mostPushed = 200;
const footer = '在Corvel日历的“声音与提醒”里可以关闭邮件通知。';

/** The mail for a reminder, in the words of this moment. */
export function reminderMail(content: ReminderContent, now: number): Mail {
  const { name, time, lines } = describe(content, now);
  return {
    subject: time ? `${name} · ${time}` : name,
    text: [name, ...lines, '', footer].join('\n'),
    html: html`<!doctype html><html lang="zh-CN"><body style="font-family:sans-serif;line-height:1.6">
<h1 style="font-size:20px;margin:0 0 8px">${name}</h1>
${lines.map(line => html`<p style="margin:0">${line}</p>`)}
<p style="margin:24px 0 0;color:#767676;font-size:13px">${footer}</p>
</body></html>`.text,
  };
}

/** The push for a reminder. Push services take 4096 bytes at most, and phones show less. */
export function reminderPush(content: ReminderContent, now: number) {
  const { name, told, lines } = describe(content, now);
  return {
    title: name.slice(0, mostPushed),
    body: lines.join('\n').slice(0, mostPushed),
    told: { ...told, body: told.body.slice(0, mostPushed) },
  };
}

function describe(content: ReminderContent, now: number) {
  const { title, place, zone } = content;
  // Line breaks become spaces, since the name goes into the subject of the mail. An empty title
  // gets a general word.
  const name = title.replace(/\s+/g, ' ') || '提醒';
  const clocks = rulesOf(zone);
  // Null when the content names no time; the subject is then the name alone.
  const begin = beginOf(content);
  const told = { body: place, begin };
  return {
    name,
    told,
    time: begin && beginText(begin, now, clocks),
    lines: reminderLines(told, now, clocks),
  };
}
