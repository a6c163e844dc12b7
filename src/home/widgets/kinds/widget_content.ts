import type { ShiftPlan } from '../../../special_days/shifts/plan/shift_plan.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import type { Condition } from '../../../weather/service/city_weather.ts';

export type WidgetSize = 'small' | 'medium' | 'large' | 'extraLarge';

/**
 * What a press opens, named like in the app's links: an item by its id, and by its day where it has several; a day;
 * else the page of this type.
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
  /** The day as `epochDay`, like all days here. */
  readonly day?: number | undefined;
  /** Whether to open the form for a new item. */
  readonly isNew?: boolean | undefined;
}

/** A line of a widget, its texts ready to be shown. */
export interface WidgetRow {
  /** Names what the row stands for, whatever its texts say. No two rows of a list share a key. */
  readonly key: string;
  readonly title: string;
  /** When it is: 09:30, 全天, 12天, or nothing. */
  readonly time: string;
  readonly target: WidgetTarget;
}

/** A row for something on the calendar. */
export interface WidgetItem extends WidgetRow {
  readonly color: Color;
  /** Whether the item is over, and the user wants to see that. */
  readonly isDimmed?: boolean | undefined;
}

/** An item with its first and last day, which may be the same. The view finds room for it. */
export interface WidgetSpan extends WidgetItem {
  readonly firstDay: number;
  readonly lastDay: number;
}

/** An item among the hours of one day. What lasts over midnight has one for each day, with different keys. */
export interface WidgetTimedItem extends WidgetItem {
  readonly day: number;
  /** Start and end in minutes of the day, from 0 to 1440. */
  readonly start: number;
  readonly end: number;
}

export interface WidgetUpcomingItem extends WidgetItem {
  /** The day in short: 今天, 周五. */
  readonly dayLabel: string;
}

export interface WidgetQuadrant {
  readonly title: string;
  /** The todos. Their time says when they are due, such as 明天 09:05. */
  readonly todos: readonly WidgetRow[];
}

export interface WidgetLesson extends WidgetItem {
  readonly place: string;
  readonly day: number;
  /** Indexes of the first and last period in `periods`. */
  readonly firstPeriod: number;
  readonly lastPeriod: number;
}

export interface WidgetTimetable {
  /** First day of the first week of the term. */
  readonly firstWeekStart: number;
  readonly weekCount: number;
  /** Whether the weeks of the term have numbers. Two schools may count them otherwise: then none has. */
  readonly hasWeekNumbers: boolean;
  /** The time at which each period starts: 08:00. */
  readonly periods: readonly string[];
  /** All lessons of the term in order, since the user may turn to other days. */
  readonly lessons: readonly WidgetLesson[];
}

export interface WidgetSpecialDay {
  readonly key: string;
  readonly title: string;
  /** How many days are left; negative when the day has passed. */
  readonly days: number;
  /** The date in short: 6月5日, 正月初一. */
  readonly date: string;
  /** What kind of day it is: 22岁, 3周年, 倒数日, 节日, 节气, or nothing. */
  readonly tag: string;
  readonly target: WidgetTarget;
}

export interface WidgetWeather {
  readonly city: string;
  /** The weather as forecasts name it, which says which picture is shown. */
  readonly condition: Condition;
  /** The present temperature: 24°. */
  readonly temperature: string;
  /** The lowest and the highest of the day: 20°. */
  readonly lowest: string;
  readonly highest: string;
  /** The air in short: 空气优. */
  readonly air: string;
  /** The wind: 东南风. */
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
 * What the widgets show, by kind. What the calendar says of a day, and how the user wants to see days, the views find
 * out by themselves.
 */
interface ContentOfKinds {
  today: object;
  todayCalendar: object;
  calendar: object;
  info: {
    /** The weather; null where no city is chosen or nothing is known. */
    readonly weather: WidgetWeather | null;
    /** What is planned, in one line. */
    readonly summary: string;
    /** The next countdown: 旅行出发 24天, or nothing. */
    readonly countdown: string;
    /** The lists of 聚合总览. 聚合信息 does not read them. */
    readonly lists: WidgetOverviewLists;
  };
  /** All coming items. The view shows as many as have room. */
  upcoming: { readonly items: readonly WidgetUpcomingItem[] };
  /** The four quadrants in order. */
  todo: { readonly quadrants: readonly WidgetQuadrant[] };
  /** The items of today and the two days after it. */
  threeDay: {
    readonly allDay: readonly WidgetSpan[];
    readonly timed: readonly WidgetTimedItem[];
    /** Full hours in minutes of the day, such as 540 and 1020. All timed items lie between them. */
    readonly startMinute: number;
    readonly endMinute: number;
  };
  /** The items of today and the six days after it, day by day. */
  week: { readonly days: readonly (readonly WidgetItem[])[] };
  /** The items of today. */
  monthAgenda: { readonly agenda: readonly WidgetItem[] };
  /** The items of all days that the grids of the last, the present and the next month show. */
  monthSchedule: { readonly spans: readonly WidgetSpan[] };
  /** The timetable; null while there is none. */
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
    /** The day for which the content was worked out. */
    readonly today: number;
  };
}[Kind];

export type WidgetContent = WidgetContentOf<WidgetKind>;

export interface WidgetProps<Kind extends WidgetKind> {
  readonly content: WidgetContentOf<Kind>;
  readonly size: WidgetSize;
}
