import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { SaveOutcome } from '../../../events/operations/save_event.ts';
import { CyclePeriod } from '../../rules/cycle_period.ts';
import { CycleForm } from './cycle_form.ts';

interface PeriodFields {
  readonly start: DateTime;
  /** The last day. Null while the period is in progress. */
  readonly end: DateTime | null;
  readonly notes: string;
}

/** The form for the dates of one period. */
export class PeriodFormState extends CycleForm<PeriodFields> {
  private uuid: string | null;

  /**
   * Opens the form for a stored period, or without one for a new period on that day. `proposedEnd`: the end of one that
   * is in progress, as far as is known.
   */
  constructor(
    services: Services,
    day: DateTime,
    period: CyclePeriod | null,
    private readonly proposedEnd: DateTime | null = null,
  ) {
    super(services, '经期', period?.uuid, period ?? { start: day, end: day, notes: '' });
    this.uuid = period?.uuid ?? null;
    const { start, end, notes } = this.fields;
    // Nobody knows yet how long a new period was that others have followed.
    const isEndUnknown = !period && this.hasLaterPeriod;
    this.opened = { start, end: isEndUnknown ? null : (proposedEnd ?? end), notes };
    this.fields = this.opened;
  }

  /** Whether another period has begun since. This one must have ended then. */
  get hasLaterPeriod(): boolean {
    return this.cycles.periods.some(
      ({ uuid, start }) => uuid !== this.uuid && start.isAfter(this.fields.start),
    );
  }

  protected override isSound(): boolean {
    if (this.fields.end || !this.hasLaterPeriod) return true;
    this.refuse('请选择这次经期的结束日期，后面已有其他经期记录');
    return false;
  }

  protected override async store(): Promise<SaveOutcome> {
    const { uuid, cycles, proposedEnd, fields } = this;
    const present = cycles.periods.find(period => period.uuid === uuid);
    // A proposal is nothing that the user has changed, but it is what the form shows.
    const changes = { ...(proposedEnd && { end: fields.end }), ...this.changesOver(present) };
    if (uuid !== null && !present) return 'gone';
    // Another device may have changed the other fields meanwhile.
    const period = present?.copyWith(changes) ?? new CyclePeriod({ ...this.fields, ...changes });
    await cycles.savePeriod(period);
    return 'saved';
  }

  protected override becameNew(): void {
    this.uuid = null;
  }
}
