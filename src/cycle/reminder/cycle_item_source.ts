import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { daysOfSpan } from '../../events/range/item_days.ts';
import type { ItemSource, OtherItem } from '../../events/range/item_source.ts';
import { isPrivateCycleId } from '../../events/store/find_event.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { CycleManager } from '../store/cycle_manager.ts';

type ShownCycles = Pick<CycleManager, 'periods' | 'estimate' | 'reminderSettings' | 'today'>;

const looks = {
  recorded: { title: '已记录经期', description: '打开生理周期修改实际记录。', color: 0xffb62d54 },
  expected: {
    title: '预计经期',
    description: '根据个人记录估计，打开生理周期查看预计范围。',
    color: 0xffb8788b,
  },
};

/** Periods as the calendar shows them, for whoever wants to see them there. They are changed on their own page alone. */
export class CycleItemSource implements ItemSource {
  readonly isOnlyForViews = true;
  private known: ReadonlyMap<string, CalendarEvent> = new Map();
  private reported: readonly CalendarEvent[] = [];

  constructor(
    private readonly cycles: ShownCycles,
    private readonly openPage: (day: DateTime | null) => void,
  ) {}

  itemsBetween(): readonly CalendarEvent[] {
    const { reminderSettings, periods, estimate, today } = this.cycles;
    const recorded = periods.map(period =>
      this.itemOf('recorded', period.uuid, period.start, period.lastDay(today)),
    );
    const expected = estimate.projectedPeriods.map(({ index, start, end }) =>
      this.itemOf('expected', index === 0 ? 'estimated' : `estimated:${index + 1}`, start, end),
    );
    const items = reminderSettings.show ? [...recorded, ...expected] : [];
    this.known = new Map(items.map(item => [item.id, item]));
    return items;
  }

  otherItem(id: string): OtherItem | null {
    if (isPrivateCycleId(id)) {
      const item = this.itemsBetween().find(shown => shown.id === id) ?? null;
      const open = ({ day = item?.start ?? null }) => this.openPage(day);
      return { item, goneText: '找不到这条个人记录', openLabel: '查看生理周期', open };
    }
    // A notice says nothing of a day, and neither does what it leads to.
    if (!/^(cycle_private_reminder($|__)|cycle:v1:)/.test(id)) return null;
    return { item: null, goneText: '', open: () => this.openPage(null) };
  }

  /** The days on which something else is shown than when this was asked last. */
  takeChangedDays(): readonly DaySpan[] {
    const [before, now] = [this.reported, this.itemsBetween()];
    this.reported = now;
    return [...before, ...now]
      .filter(item => !before.includes(item) || !now.includes(item))
      .flatMap(({ start, end, allDay }) => (start ? daysOfSpan({ start, end, allDay }) : []));
  }

  /** The item for some days. It is the same object until something about it changes. */
  private itemOf(kind: keyof typeof looks, name: string, start: DateTime, end: DateTime): CalendarEvent {
    const id = `private_cycle:${name}`;
    const known = this.known.get(id);
    if (known?.start?.isSameDay(start) && known.end?.isSameDay(end)) return known;
    return new CalendarEvent({ id, ...looks[kind], categoryId: 'private_cycle', allDay: true, start, end });
  }
}
