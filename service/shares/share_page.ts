import type { DateTime } from '../../src/base/time/date_time.ts';
import {
  clockText,
  dateText,
  formatTimeRange,
  monthDayText,
  monthText,
} from '../../src/calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../src/calendar_core/days/weeks.ts';
import { LunarDate } from '../../src/calendar_core/lunar/lunar_date.ts';
import { timeZoneDisplayName } from '../../src/ui_common/pickers/time_zones/zone_labels.ts';
import type { PlainAnswer } from '../web/plain_answer.ts';
import { timeIn } from '../zone_time.ts';
import { html, type Markup } from './markup.ts';
import { page } from './page_frame.ts';
import type { SharedItem } from './shared_items.ts';
import type { Share } from './shares.ts';

/** An item with its times as clocks show them in the zone of the share. */
interface ShownItem extends SharedItem {
  readonly from: DateTime;
  readonly to: DateTime;
}

const pin = html`<svg viewBox="0 0 24 24" aria-hidden="true"><path d="M12 2a7 7 0 0 0-7 7c0 5.2 7 13 7 13s7-7.8 7-13a7 7 0 0 0-7-7zm0 9.5a2.5 2.5 0 1 1 0-5 2.5 2.5 0 0 1 0 5z"/></svg>`;

/** What friends see. At `file` they get the same for their own calendar. */
export function sharePage({ shared, ends, owner }: Share, file: string): PlainAnswer {
  const items = shared.items.map(item => ({
    ...item,
    from: timeIn(shared.zone, item.start),
    to: timeIn(shared.zone, item.end),
  }));
  const colors = [...new Set(items.map(({ color }) => color))];
  const title = shared.title || '日程分享';
  const by = shared.showsOwner && owner ? html`<bdi>${owner}</bdi> 分享了 ` : null;
  const period = periodText(items);
  const facts = [
    period,
    items.some(({ isAllDay }) => !isAllDay) ? `时间为${clockName(shared.zone)}` : '',
    ends > 0 ? `${endText(timeIn(shared.zone, ends))} 前可以查看` : '',
  ];
  const body = html`<main class="share">
<section class="about">
<p class="by">${by}${items.length} 个日程</p>
<h1${title.length > 24 ? html` class="long"` : null}>${title}</h1>
<ul>${facts.filter(Boolean).map(fact => html`<li>${fact}</li>`)}</ul>
${shared.allowsFile ? html`<a class="button" href="${file}">添加到我的日历</a>` : null}
</section>
<div class="days">${daysOf(items).map((day, index, days) => dayPart(day, days[index - 1], colors))}</div>
</main>`;
  const style = colors.map((color, index) => `.color${index}{--item:${color};--tint:${color}29}`).join('');
  return page(body, { title, summary: `${items.length} 个日程 · ${period}`, style });
}

function daysOf(items: readonly ShownItem[]): readonly (readonly ShownItem[])[] {
  const days = new Map<number, ShownItem[]>();
  for (const item of items) {
    const day = days.get(item.from.epochDay);
    if (day) day.push(item);
    else days.set(item.from.epochDay, [item]);
  }
  return [...days.values()];
}

function dayPart(
  items: readonly ShownItem[],
  before: readonly ShownItem[] | undefined,
  colors: readonly string[],
): Markup | null {
  const [date, former] = [items[0]?.from, before?.[0]?.from];
  if (!date) return null;
  const isNewMonth = !former || monthText(former) !== monthText(date);
  return html`${isNewMonth ? html`<h2>${monthText(date)}</h2>` : null}
<section class="day">
<h3 class="leaf"><span>${weekdayLabel(date.weekday, '周')}</span><b>${date.day}</b><small>${LunarDate.fromSolar(date)?.monthDayText ?? ''}</small></h3>
<ul>${items.map(item => itemPart(item, colors.indexOf(item.color)))}</ul>
</section>`;
}

function itemPart(item: ShownItem, color: number): Markup {
  return html`<li class="item color${color}">
<h4 class="name">${item.title}${item.kind ? html` <span class="kind">${item.kind}</span>` : null}</h4>
<p class="time">${timeText(item)}</p>
${item.place ? html`<p class="place">${pin}${item.place}</p>` : null}
${item.note ? html`<p class="note">${item.note}</p>` : null}
</li>`;
}

function timeText({ from, to, isAllDay }: ShownItem): string {
  const days = to.daysSince(from) + 1;
  if (days === 1) return isAllDay ? '全天' : formatTimeRange(from, to, ' – ');
  if (isAllDay) return `${monthDayText(from)} – ${nearText(to, from)}，共 ${days} 天`;
  return `${clockText(from)} – ${nearText(to, from)} ${clockText(to)}`;
}

function periodText(items: readonly ShownItem[]): string {
  const [first] = items;
  const last = items.reduce<ShownItem | undefined>((a, b) => (a && a.end > b.end ? a : b), undefined);
  if (!first || !last) return '';
  const from = dateText(first.from);
  return last.to.isSameDay(first.from) ? from : `${from} – ${nearText(last.to, first.from)}`;
}

/** The text of a date that comes after another one: its year is left out where both have the same. */
function nearText(date: DateTime, before: DateTime): string {
  return date.year === before.year ? monthDayText(date) : dateText(date);
}

function endText(end: DateTime): string {
  return `${dateText(end)} ${clockText(end)}`;
}

function clockName(zone: string): string {
  if (zone === 'Asia/Shanghai') return '北京时间';
  const name = timeZoneDisplayName(zone);
  return name.endsWith('时') ? name : `${name}时间`;
}
