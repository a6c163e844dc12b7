import type { Services } from '../../app_state/services.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { specialDayChanges, specialDaysOf } from '../../special_days/events/find_special_days.ts';
import type { SpecialDayCard } from '../../special_days/events/texts/special_day_texts.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface CreatedSpecialDaysProps {
  readonly services: Services;
  readonly events: readonly CalendarEvent[];
}

/** Keeps new special days up to date. One that is gone is not shown any more. */
export class CreatedSpecialDaysState extends ViewState<CreatedSpecialDaysProps> {
  days: readonly SpecialDayCard[] = this.read();

  override start(): void {
    this.listen(specialDayChanges(this.props.services), () => this.reload());
    this.reload();
  }

  private reload(): void {
    this.update(() => {
      this.days = this.read();
    });
  }

  private read(): readonly SpecialDayCard[] {
    const { services, events } = this.props;
    return events.flatMap(({ id, specialData }) => {
      const { type = 'none' } = specialData ?? {};
      return type === 'none' ? [] : specialDaysOf(services, type).filter(({ item }) => item.id === id);
    });
  }
}
