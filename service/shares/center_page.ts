import { DateTime } from '../../src/base/time/date_time.ts';
import { utcRules } from '../../src/base/time/zone_rules.ts';
import { clockText, dateText } from '../../src/calendar_core/days/date_texts.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';
import type { PlainAnswer } from '../web/plain_answer.ts';
import { html, type Markup } from './markup.ts';
import { page } from './page_frame.ts';
import type { Share } from './shares.ts';

/** A page of all that a user shares. `stop` gives the address that ends a share. */
export function centerPage(shares: readonly Share[], stop: (share: Share) => string): PlainAnswer {
  const title = '分享管理';
  const list = html`<ul>${shares.map(share => sharePart(share, stop(share)))}</ul>`;
  const body = html`<main class="center">
<h1>${title}</h1>
<p>${shares.length > 0 ? '停止分享后，好友手中的链接立即失效。' : '现在没有正在分享的日程。'}</p>
${shares.length > 0 ? list : null}
</main>`;
  return page(body, { title });
}

function sharePart({ shared, ends }: Share, stop: string): Markup {
  const titles = shared.items.slice(0, 3).map(({ title }) => title);
  const more = shared.items.length > titles.length ? ` 等 ${shared.items.length} 个日程` : '';
  const content = titles.join('、') + more;
  return html`<li class="item">
<h2 class="name">${shared.title || '日程分享'}</h2>
${content === shared.title ? null : html`<p class="place">${content}</p>`}
<p class="time">${ends > 0 ? `有效期至 ${endText(ends, shared.zone)}` : '长期有效'}</p>
<details>
<summary>停止分享</summary>
<form method="post" action="${stop}"><button class="button">确定停止</button></form>
</details>
</li>`;
}

function endText(ends: number, zone: string): string {
  const end = DateTime.inZone(ends, findZone(zone) ?? utcRules);
  return `${dateText(end)} ${clockText(end)}`;
}
