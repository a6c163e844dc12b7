import { ServiceKey } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from './view_entry.ts';

export interface OccurrenceHighlight {
  readonly seriesId: string;
  /** The day on the device's clock. */
  readonly day: DateTime;
}

const highlightTime = 2_500;

/** The day of a series to which the user was led. It lights up for a moment. */
export class HighlightedOccurrence extends ValueNotifier<OccurrenceHighlight | null> {
  private stopWaiting: Cancel = () => {};

  constructor(private readonly clock: Clock) {
    super(null);
  }

  show(highlight: OccurrenceHighlight): void {
    this.stopWaiting();
    this.value = highlight;
    this.stopWaiting = this.clock.after(highlightTime, () => {
      this.value = null;
    });
  }

  holds({ id, start }: Pick<ViewEntry, 'id' | 'start'>): boolean {
    return (
      this.value !== null && id.split('__')[0] === this.value.seriesId && start.isSameDay(this.value.day)
    );
  }
}

export const highlightedOccurrenceKey = new ServiceKey<HighlightedOccurrence>('highlightedOccurrence');
