/*
 * Builds a set of services around one sample, with real stores and label logic but without stored
 * preferences. Events go into a detached store, which an agenda reads through its source;
 * festivals go into a holiday manager, which the day labels read. Store, labels and agenda share
 * one settings object, one clock or one calendar lookup where they need the same, so that they
 * agree with each other. All of it is then provided under the usual keys, on top of the
 * surrounding services if there are any.
 */
import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { noEffects } from '../../../app_state/effects.ts';
import { Services } from '../../../app_state/services.ts';
import { AppSettings, appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { SettingValues } from '../../../app_state/settings/settings_table.ts';
import type { Ticker } from '../../../base/time/ticker.ts';
import { StatutoryDayTable } from '../../../calendar_core/days/statutory_day_table.ts';
import { DayLabels, dayLabelsKey } from '../../../calendar_core/festivals/day_labels.ts';
import { HolidayItem } from '../../../calendar_core/festivals/holiday_item.ts';
import { HolidayManager } from '../../../calendar_core/festivals/holiday_manager.ts';
import { RecurrenceExpander } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import { CalendarCategory } from '../../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { AgendaItems, agendaItemsKey } from '../../../events/range/agenda_items.ts';
import { EventItemSource } from '../../../events/range/event_item_source.ts';
import {
  HighlightedOccurrence,
  highlightedOccurrenceKey,
} from '../../../events/range/highlighted_occurrence.ts';
import { itemOpenerKey } from '../../../events/range/item_opener.ts';
import { DetachedEvents } from '../../../events/store/detached_events.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import type { Device } from '../../../platform/device.ts';
import type { Preferences } from '../../../platform/preferences.ts';
import { UnreadData } from '../../../platform/unread_data.ts';
import { dayChangesKey } from '../../../storage/day_changes.ts';
import { type TextMeasure, textMeasureKey } from '../../../ui_common/text_measure/text_measure.ts';
import { type DayMarkSource, DayMarkSources, dayMarkSourcesKey } from '../../cell/day_marks.ts';

/**
 * Each part may be left out: events, colours and settings then default to empty ones, and no mark
 * source is added.
 */
export interface Sample {
  readonly events?: readonly CalendarEvent[] | undefined;
  /** The colours of calendars, by their ids. */
  readonly colors?: Readonly<Record<string, number>> | undefined;
  readonly settings?: Partial<SettingValues> | undefined;
  readonly marks?: DayMarkSource | undefined;
}

/**
 * The const assertion keeps the literal types; as plain strings they would lose the difference
 * between the two kinds of date. Month and day of a lunar entry count in the lunar calendar.
 */
const [solar, lunar] = ['solar', 'lunar'] as const;
const festivals = [
  [solar, '国庆节', 10, 1],
  [solar, '万圣夜', 10, 31],
  [solar, '妇女节', 3, 8],
  [solar, '植树节', 3, 12],
  [solar, '消费者日', 3, 15],
  [lunar, '元宵节', 1, 15],
  [lunar, '中秋节', 8, 15],
  [lunar, '重阳节', 9, 9],
] as const;

/**
 * Reads find nothing and writes finish at once without keeping anything, so samples neither see
 * nor change what a user has set.
 */
const noPreferences: Preferences = {
  has: () => false,
  getBool: () => null,
  getNumber: () => null,
  getString: () => null,
  getStrings: () => null,
  unread: new UnreadData(),
  reportUnread() {},
  write: async () => {},
};

/** What a month needs, with events and settings of its own. Nothing of it is stored. */
export function sampleServices(
  device: Device,
  ticker: Ticker,
  text: TextMeasure,
  { events = [], colors = {}, settings = {}, marks }: Sample,
  around: Services | null = null,
): Services {
  const { clock } = device;
  // The sample's values are laid over the settings object after it is made, so they win over what
  // its constructor set.
  const ownSettings = Object.assign(new AppSettings(noPreferences, clock), settings);
  const calendars = {
    // Answers for any id, so a sample need not declare its calendars. An id without a colour of
    // its own gets the fallback blue.
    findCalendarCategory: (id: string) =>
      new CalendarCategory({ id, name: id, accountId: '', color: colors[id] ?? 0xff4285f4 }),
    findAccount: () => null,
  };
  // This one store is the agenda's source, the event manager and the origin of day changes, so the
  // three cannot disagree about the events.
  const store = new DetachedEvents(calendars, clock);
  store.replaceAll(events);

  const statutoryDays = new StatutoryDayTable();
  // noEffects takes the place of real effects here, and the list is filled by hand below.
  const holidays = new HolidayManager(device.databases, noEffects);
  holidays.replaceAll(
    festivals.map(([type, name, month, day]) => new HolidayItem({ type, name, month, day, enable: true })),
  );
  const labels = new DayLabels(ownSettings, statutoryDays, holidays);

  // The agenda hears of changes from two sides: the events in the store, and the labels.
  const agenda = new AgendaItems({
    changes: store.changes,
    otherChanges: [labels.changes],
    calendars,
    settings: ownSettings,
    expander: new RecurrenceExpander(statutoryDays),
    clock,
  });
  agenda.addSource(new EventItemSource(store));

  // Provided even when the sample has no marks; a reader then finds an empty collection.
  const dayMarks = new DayMarkSources();
  if (marks) dayMarks.addSource(marks);
  // The clock inside the device given here is the same one that settings, store, agenda and
  // highlight were built with.
  return new Services(around)
    .provide(deviceKey, device)
    .provide(tickerKey, ticker)
    .provide(textMeasureKey, text)
    .provide(appSettingsKey, ownSettings)
    .provide(dayLabelsKey, labels)
    .provide(agendaItemsKey, agenda)
    .provide(highlightedOccurrenceKey, new HighlightedOccurrence(clock))
    .provide(eventManagerKey, store)
    .provide(itemOpenerKey, { openItem() {} })
    .provide(dayChangesKey, store.changes)
    .provide(dayMarkSourcesKey, dayMarks);
}
