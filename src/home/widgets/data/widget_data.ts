/*
 * Builds the content that one home screen widget draws from the user's data. A table holds one
 * function for each kind of widget. `widgetContentOf` reads the device's clock, passes services,
 * time and size to the function for the requested kind, and adds the kind and today's day number
 * to the result. Nothing is kept between calls, so newer data shows only after another call.
 */
import { deviceKey } from '../../../app_state/device_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { arrangeManagerKey } from '../../../special_days/shifts/store/arrange_manager.ts';
import type { WidgetContent, WidgetContentOf, WidgetKind, WidgetSize } from '../kinds/widget_content.ts';
import { itemsOfDays, itemsOfToday, spansOfMonths, threeDays, upcomingItems } from './calendar_items.ts';
import { anniversaries, birthdays, countdowns, festivals } from './named_days.ts';
import { todoQuadrants } from './open_todos.ts';
import { overviewOf } from './overview.ts';
import { timetableOfTerm } from './timetable.ts';
import type { WidgetDataInput } from './widget_data_input.ts';

/**
 * Leaves out `kind` and `today`, since `widgetContentOf` adds both for every kind.
 */
type DataOf<Kind extends WidgetKind> = (
  input: WidgetDataInput,
) => Omit<WidgetContentOf<Kind>, 'kind' | 'today'>;

/**
 * For kinds that need no more than the day: their content is just `kind` and `today`.
 */
const nothing = () => ({});

/**
 * The mapped type demands an entry for each `WidgetKind`, so a new kind doesn't compile until it
 * has one.
 */
const data: { readonly [Kind in WidgetKind]: DataOf<Kind> } = {
  today: nothing,
  todayCalendar: nothing,
  calendar: nothing,
  almanac: nothing,
  info: overviewOf,
  upcoming: input => ({ items: upcomingItems(input) }),
  todo: input => ({ quadrants: todoQuadrants(input) }),
  threeDay: threeDays,
  week: input => ({ days: itemsOfDays(input, 7) }),
  monthAgenda: input => ({ agenda: itemsOfToday(input) }),
  monthSchedule: input => ({ spans: spansOfMonths(input) }),
  course: input => ({ timetable: timetableOfTerm(input) }),
  birthday: input => ({ days: birthdays(input) }),
  remember: input => ({ days: anniversaries(input) }),
  countdown: input => ({ days: countdowns(input) }),
  holiday: input => ({ days: festivals(input) }),
  arrange: ({ services }) => ({ plan: services.get(arrangeManagerKey).activePlan }),
};

/** Works out the content of a widget of this kind and size from the user's data. */
export function widgetContentOf(services: Services, kind: WidgetKind, size: WidgetSize): WidgetContent {
  const { now } = services.get(deviceKey).clock;
  // The cast is needed because TypeScript can't tie the result of `data[kind]` to the value of
  // `kind`.
  return { ...data[kind]({ services, now, size }), kind, today: now.epochDay } as WidgetContent;
}
