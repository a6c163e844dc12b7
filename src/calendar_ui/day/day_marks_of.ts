import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DayMarkSources } from '../../month_grid/cell/day_marks.ts';
import { ShiftMarks } from '../../special_days/shifts/shift_marks.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { WeatherMarks } from '../../weather/days/weather_marks.ts';
import { TicketSaleMarks } from '../tickets/ticket_sale_marks.ts';

/** The marks that all months show on their days. A press on the weather opens the page that these services have. */
export function dayMarksOf(services: Services): DayMarkSources {
  const marks = new DayMarkSources();
  marks.addSource(new TicketSaleMarks(services.get(appSettingsKey)));
  marks.addSource(new ShiftMarks(services.get(arrangeManagerKey)));
  marks.addSource(new WeatherMarks(services));
  return marks;
}
