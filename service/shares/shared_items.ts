import { Fields } from '../web/fields.ts';
import { badForm, ExplainedRefusal, Refusal } from '../web/refusal.ts';
import { knownZone } from '../zone_time.ts';

/** All that friends may see, and nothing else: what the user hides is not even stored. */
export interface SharedItems {
  readonly title: string;
  /** The clock by which all times are told. */
  readonly zone: string;
  readonly showsOwner: boolean;
  readonly allowsFile: boolean;
  readonly items: readonly SharedItem[];
}

export interface SharedItem {
  /** Names the owner's item, also in the next share. Earlier shares do not have it. */
  readonly id?: string;
  readonly title: string;
  readonly kind: string;
  /** Milliseconds since 1970. Of whole days, the midnights of the first and the last. */
  readonly start: number;
  readonly end: number;
  readonly isAllDay: boolean;
  /** Such as "#3b82f6". */
  readonly color: string;
  readonly place: string;
  readonly note: string;
}

const mostItems = 1000;
const mostText = 2_000_000;
const defaultColor = '#3b82f6';
const kinds: ReadonlyMap<string, string> = new Map([
  ['todo', '待办'],
  ['birthday', '生日'],
  ['anniversary', '纪念日'],
  ['countdown', '倒数日'],
]);

/** Reads what is to be shared, and refuses what no app sends. */
export function readSharedItems(fields: Fields): SharedItems {
  const allowed = fields.part('permissions');
  const events = fields.part('snapshot').list('events');
  if (events.length === 0) throw new Refusal(badForm);
  if (events.length > mostItems) throw new ExplainedRefusal(`一次最多分享 ${mostItems} 个日程`);
  const shared = {
    title: fields.words('title'),
    zone: knownZone(fields.text('time_zone')),
    showsOwner: allowed.flag('show_owner'),
    allowsFile: allowed.flag('allow_ics') || allowed.flag('allow_save'),
    items: events.map(event => readItem(Fields.of(event), allowed)).sort((a, b) => a.start - b.start),
  };
  if (JSON.stringify(shared).length > mostText) throw new ExplainedRefusal('内容太多，请减少日程后再试');
  return shared;
}

function readItem(event: Fields, allowed: Fields): SharedItem {
  const start = event.instant('start_at_ms');
  const color = event.words('color');
  return {
    id: event.words('uid') || event.words('id'),
    title: event.words('title'),
    kind: kinds.get(event.words('module_type')) ?? '',
    start,
    end: Math.max(start, event.instant('end_at_ms')),
    isAllDay: event.flag('all_day'),
    color: /^#[\da-f]{6}$/i.test(color) ? color : defaultColor,
    place: allowed.flag('show_location') ? event.words('location') : '',
    note: allowed.flag('show_notes') ? event.words('description') : '',
  };
}
