import { festivalNameOf } from '../../calendar_core/typed_dates/festival_days.ts';
import type { RecentTurn } from '../conversation/action_context.ts';
import { someFestival } from '../words/festivals.ts';

// People say 国庆 and 国庆节.
const holiday = new RegExp(`${someFestival}节?`);
const fillers = /我问的是|我说的是|我是说|不是|不对|那|呢|的|怎么样|如何|[，。！？!?\s]/g;

/** Writes 那国庆呢 as the question that it means: the last one, about another holiday. Other texts stay as they are. */
export function rewriteHolidayFollowUp(text: string, recentTurns: readonly RecentTurn[]): string {
  const [found = '', alias = ''] = holiday.exec(text) ?? [];
  if (alias === '' || text.replaceAll(found, '').replace(fillers, '') !== '') return text;
  const name = festivalNameOf(alias);
  for (const { role, content } of recentTurns.toReversed()) {
    if (role !== 'user') continue;
    // Questions about working days and days off around a holiday stay as they are, too: the service knows what is
    // meant.
    if (!holiday.test(content) || /补班|调休|放.*假|上班/.test(content)) return text;
    const [year = ''] = /20\d{2}年|今年|明年|去年/.exec(content) ?? [];
    if (/请假|拼假|连休/.test(content)) {
      const [days] = /(?:最多|只)?请[一二三四五六七八九十\d]+天/.exec(content) ?? [];
      return `${year}${name}的请假攻略${days ? `，${days}` : ''}`;
    }
    if (/哪天|几号|日期|还有|什么时候/.test(content)) return `${year}${name}的日期`;
  }
  return text;
}
