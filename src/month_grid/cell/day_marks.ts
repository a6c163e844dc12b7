import { ServiceKey } from '../../app_state/services.ts';
import { ChangeNotifier, type Listenable } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { TicketSaleHint } from './ticket_sale_hint.ts';

export interface ShiftMark {
  readonly name: string;
  readonly color: Color;
}

export interface WeatherMark {
  /** The address of the picture. */
  readonly icon: string;
  /** The weather in words, such as "多云 3° ~ 12°". */
  readonly text: string;
  /** Shows more of the weather. Without this the icon is only to look at. */
  readonly open?: (() => void) | undefined;
}

/** What other parts of the app have to say of a day, beside its number. */
export interface DayMarks {
  readonly shift?: ShiftMark | undefined;
  readonly ticketSale?: TicketSaleHint | undefined;
  /** The weather. It gives way to a shift. */
  readonly weather?: WeatherMark | undefined;
}

export interface DayMarkSource {
  readonly changes: Listenable;
  marksOf(day: DateTime): DayMarks;
}

export const noMarks: DayMarks = {};

/** The marks of all sources. Those of a day stay the same object until they say something else. */
export class DayMarkSources extends ChangeNotifier {
  private readonly sources: DayMarkSource[] = [];
  private known = new Map<number, DayMarks>();
  /** The marks as they were before the last change. */
  private earlier = this.known;

  addSource(source: DayMarkSource): void {
    this.sources.push(source);
    source.changes.listen(() => this.forget());
    this.forget();
  }

  marksOf(day: DateTime): DayMarks {
    if (this.sources.length === 0) return noMarks;
    const { epochDay } = day;
    const known = this.known.get(epochDay);
    if (known) return known;
    const earlier = this.earlier.get(epochDay);
    const found: DayMarks = Object.assign({}, ...this.sources.map(source => source.marksOf(day)));
    const marks = earlier && JSON.stringify(earlier) === JSON.stringify(found) ? earlier : found;
    this.known.set(epochDay, marks);
    return marks;
  }

  private forget(): void {
    this.earlier = this.known;
    this.known = new Map();
    this.notify();
  }
}

export const dayMarkSourcesKey = new ServiceKey<DayMarkSources>('dayMarkSources');
