import type { ShiftPlan } from '../../../special_days/shifts/plan/shift_plan.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import type { Condition } from '../../../weather/service/city_weather.ts';

export type WidgetSize = 'small' | 'medium' | 'large' | 'extraLarge';

/**
 * What a press opens, as the app's links name it: an item by its id, on its day where it has several; a day; else the
 * page of the type.
 */
export interface WidgetTarget {
  readonly type:
    | 'event'
    | 'todo'
    | 'course'
    | 'birthday'
    | 'remember'
    | 'countdown'
    | 'holiday'
    | 'upcoming'
    | 'arrange'
    | 'huangli'
    | 'auspicious'
    | 'weather';
  readonly id?: string | undefined;
  /** An `epochDay`, as all days here. */
  readonly day?: number | undefined;
  /** Opens the form for a new one. */
  readonly isNew?: boolean | undefined;
}

/** A line of a widget, its texts ready to be shown. */
export interface WidgetRow {
  /** Stays the same while the row stands for the same thing; no two rows of a list share one. */
  readonly key: string;
  readonly title: string;
  /** 09:30, 全天, 12天; or nothing. */
  readonly time: string;
  readonly target: WidgetTarget;
}

/** Something on the calendar. */
export interface WidgetItem extends WidgetRow {
  readonly color: Color;
  /** It is over, and the user wants to see that. */
  readonly isDimmed?: boolean | undefined;
}

/** Also of an item of one day; the view finds room for it. */
export interface WidgetSpan extends WidgetItem {
  readonly firstDay: number;
  readonly lastDay: number;
}

/** What lasts over midnight has one of these for each day; their keys differ. */
export interface WidgetTimedItem extends WidgetItem {
  readonly day: number;
  /** Minutes of the day, 0 to 1440. */
  readonly start: number;
  readonly end: number;
}

export interface WidgetUpcomingItem extends WidgetItem {
  /** 今天, 周五 */
  readonly dayLabel: string;
}

export interface WidgetQuadrant {
  readonly title: string;
  /** Their time is when they are due, such as 明天 09:05. */
  readonly todos: readonly WidgetRow[];
}

export interface WidgetLesson extends WidgetItem {
  readonly place: string;
  readonly day: number;
  /** Places in `periods`, both inclusive. */
  readonly firstPeriod: number;
  readonly lastPeriod: number;
}

export interface WidgetTimetable {
  /** The first day of its first week. */
  readonly firstWeekStart: number;
  readonly weekCount: number;
  /** Two schools may count their weeks otherwise: then none of them has a number. */
  readonly hasWeekNumbers: boolean;
  /** When they start: 08:00 */
  readonly periods: readonly string[];
  /** Of the whole term, in order: the user may turn to other days. */
  readonly lessons: readonly WidgetLesson[];
}

export interface WidgetSpecialDay {
  readonly key: string;
  readonly title: string;
  /** From today on; negative when it has passed. */
  readonly days: number;
  /** 6月5日, 正月初一 */
  readonly date: string;
  /** 22岁, 3周年, 倒数日, 节日, 节气; or nothing. */
  readonly tag: string;
  readonly target: WidgetTarget;
}

export interface WidgetWeather {
  readonly city: string;
  /** As forecasts name it; it says which picture is shown. */
  readonly condition: Condition;
  /** 24° */
  readonly temperature: string;
  /** 20° */
  readonly lowest: string;
  readonly highest: string;
  /** 空气优 */
  readonly air: string;
  /** 东南风 */
  readonly wind: string;
}

/** The lists of 聚合总览. */
export interface WidgetOverviewLists {
  readonly agenda: readonly WidgetRow[];
  readonly todos: readonly WidgetRow[];
  readonly festivals: readonly WidgetRow[];
  readonly birthdays: readonly WidgetRow[];
  readonly anniversaries: readonly WidgetRow[];
  readonly countdowns: readonly WidgetRow[];
}

/**
 * What the widgets show, by kind. What the calendar says of a day and how the user wants to see days they find out by
 * themselves.
 */
interface ContentOfKinds {
  today: object;
  todayCalendar: object;
  calendar: object;
  info: {
    /** Null where no city is chosen or nothing is known. */
    readonly weather: WidgetWeather | null;
    /** What is planned, in one line. */
    readonly summary: string;
    /** 旅行出发 24天; or nothing. */
    readonly countdown: string;
    /** Only 聚合总览 reads them. */
    readonly lists: WidgetOverviewLists;
  };
  /** As many as there are. */
  upcoming: { readonly items: readonly WidgetUpcomingItem[] };
  /** The four of them in order. */
  todo: { readonly quadrants: readonly WidgetQuadrant[] };
  /** Today and the two days after it. */
  threeDay: {
    readonly allDay: readonly WidgetSpan[];
    readonly timed: readonly WidgetTimedItem[];
    /** Full hours, such as 540 and 1020, between which all of the timed items lie. */
    readonly startMinute: number;
    readonly endMinute: number;
  };
  /** The items of today and the six days after it, day by day. */
  week: { readonly days: readonly (readonly WidgetItem[])[] };
  /** The items of today. */
  monthAgenda: { readonly agenda: readonly WidgetItem[] };
  /** From the grid of the last month to that of the next one. */
  monthSchedule: { readonly spans: readonly WidgetSpan[] };
  /** Null while there is none. */
  course: { readonly timetable: WidgetTimetable | null };
  birthday: { readonly days: readonly WidgetSpecialDay[] };
  remember: { readonly days: readonly WidgetSpecialDay[] };
  countdown: { readonly days: readonly WidgetSpecialDay[] };
  holiday: { readonly days: readonly WidgetSpecialDay[] };
  arrange: { readonly plan: ShiftPlan | null };
  almanac: object;
}

export type WidgetKind = keyof ContentOfKinds;

export type WidgetContentOf<Kind extends WidgetKind> = {
  [Each in Kind]: ContentOfKinds[Each] & {
    readonly kind: Each;
    /** The day for which all of it was worked out. */
    readonly today: number;
  };
}[Kind];

export type WidgetContent = WidgetContentOf<WidgetKind>;

export interface WidgetProps<Kind extends WidgetKind> {
  readonly content: WidgetContentOf<Kind>;
  readonly size: WidgetSize;
}
