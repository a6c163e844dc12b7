import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { nearDateText } from '../../calendar_core/days/date_texts.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { type TodoTrackingRecord, todoTrackersKey } from '../../events/model/todo_trackers.ts';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import type { SeriesContext } from '../../events/series/series_item.ts';
import { changeTodoOccurrence } from '../../events/series/todo_series.ts';
import type { TickOptions } from '../../events/todo_toggle/todo_ticks.ts';
import { playCompletionSound } from '../../reminders/sounds/completion_sound.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { TodoEdit } from '../changes/todo_edit.ts';
import { type TodoManager, todoManagerKey } from '../changes/todo_manager.ts';
import { doneDays, withFinishedMark } from './finished_series.ts';
import { type SeriesTick, seriesTick, withSeriesCompletedThrough } from './series_tick.ts';

/** What becomes of earlier days that are still open when a later one is done. */
type EarlierDays = 'future' | 'all';

interface Decision {
  readonly isCompleting: boolean;
  readonly earlier: EarlierDays | null;
  /** The tracker item that the records are for. */
  readonly link: TrackingLink | null;
  /** Records of the pressed day and, where it is opened, of the days that open with it. */
  readonly records: readonly TodoTrackingRecord[];
}

interface AskOptions extends TickOptions {
  readonly pressedDay: string;
}

/** Handles a pressed check mark, with all that has to be asked before. */
export class TodoPresses {
  private readonly todos: TodoManager;
  private readonly series: SeriesContext;
  private readonly presses = new SerialQueue();
  /** The days whose tick waits for an answer of the user. */
  private readonly asking = new Set<string>();

  constructor(private readonly services: Services) {
    this.todos = services.get(todoManagerKey);
    this.series = {
      expander: services.get(recurrenceExpanderKey),
      statutoryDays: services.get(statutoryDayTableKey),
    };
  }

  /**
   * Handles one press after the other: what the next one asks depends on what the last one did, and each is taken back
   * alone.
   */
  async press(pressed: TodoItem, shownDay: DateTime | null, options: TickOptions): Promise<boolean> {
    const isMark = shownDay !== null && shownDay === pressed.repeatOffsetDate;
    const day = (isMark && doneDays(this.series.expander, pressed).at(-1)) || shownDay;
    const pressedDay = `${pressed.id} ${day?.epochDay}`;
    // A double press would take back what its first half is still asking about.
    if (this.asking.has(pressedDay)) return false;
    const change = () => this.toggle(pressed.id, day, { ...options, pressedDay });
    const told = await this.presses.run(() =>
      changeByHand(this.services, change, told => told, { isQuiet: true }),
    );
    return told !== null;
  }

  /** Ticks or opens a todo. Gives a message that says so; null when nothing was changed. */
  private async toggle(id: string, day: DateTime | null, options: AskOptions): Promise<string | null> {
    let decision: Decision | null = null;
    while (true) {
      const todo = this.todos.getTodo(id);
      const tick = todo?.recurrence && day ? this.tickOf(todo, day) : null;
      if (!todo || (todo.recurrence && !tick)) return this.giveUp(decision);
      const isCompleting = tick ? tick.isCompleting : !todo.isCompleted;
      if (decision && decision.isCompleting !== isCompleting) {
        // The todo was ticked elsewhere while the user was asked: only the record is left to store.
        await this.todos.updateTodo(id, stored => stored, { trackerRecords: decision.records });
        return this.tellOf(decision, null);
      }
      if (decision && hasValue(decision) && !isSameLink(decision, todo)) return this.giveUp(decision);
      decision = await this.decide(todo, tick, options, decision);
      if (!decision) return null;
      const decided = decision;
      const isDone = await this.todos.change(edit => {
        const stored = edit.getTodo(id);
        // Somebody else has changed the todo while the user was asked: the question may be another one now.
        if (!stored || !isSameLink(decided, stored)) return false;
        if (!isSameQuestion(tick, stored.recurrence && day ? this.tickOf(stored, day) : null)) return false;
        if (tick) this.applyToSeries(edit, stored, tick, decided);
        else this.applyToSingle(edit, stored, isCompleting, decided);
        return true;
      });
      if (!isDone) continue;
      if (isCompleting) playCompletionSound(this.services);
      this.services.get(toastCenterKey).say(`${isCompleting ? '已完成' : '未完成'}，${todo.title}`);
      if (tick && tick.laterDone.length > 0) {
        const text = `这之后已完成的 ${tick.laterDone.length} 天也改回了未完成`;
        this.services.get(toastCenterKey).showToast(text);
      }
      return this.tellOf(decided, tick && todo.deviceStart(tick.day));
    }
  }

  /** Says what was done. For a repeating todo it names the day: in a list, that need not be today. */
  private tellOf({ isCompleting }: Pick<Decision, 'isCompleting'>, day: DateTime | null): string {
    const { today } = this.services.get(deviceKey).clock;
    const name = day && !day.isSameDay(today) ? `${nearDateText(day, today)} ` : '';
    return name + (isCompleting ? '已完成' : '已改回未完成');
  }

  /** Ends a press when nothing is left to tick. Whoever has typed a value hears why it was not recorded. */
  private giveUp(decision: Decision | null): null {
    if (decision && hasValue(decision)) {
      this.services.get(toastCenterKey).showWarningToast('待办已在别处更改，刚才的数值没有记录');
    }
    return null;
  }

  private tickOf(series: TodoItem, day: DateTime): SeriesTick | null {
    return seriesTick(this.series.expander, series, day);
  }

  /** Asks the user what is unclear. Null when they turn away. What they have typed before is not asked for again. */
  private async decide(
    todo: TodoItem,
    tick: SeriesTick | null,
    { anchor, pressedDay }: AskOptions,
    before: Decision | null,
  ): Promise<Decision | null> {
    const isCompleting = tick ? tick.isCompleting : !todo.isCompleted;
    const { trackingLink: link } = todo;
    this.asking.add(pressedDay);
    try {
      let earlier: EarlierDays | null = null;
      if (tick && tick.earlierOpen > 0) {
        earlier = await this.showSkipOrCompleteEarlierDialog(tick.earlierOpen);
        if (!earlier) return null;
      }
      if (before && isCompleting && isSameLink(before, todo)) return { ...before, earlier };
      const trackers = this.services.find(todoTrackersKey);
      if (!link || !trackers) return { isCompleting, earlier, link, records: [] };
      const laterDone = tick?.laterDone ?? [];
      if (laterDone.length > 0 && !(await this.confirmDeletion(laterDone.length))) return null;
      const day = tick?.day ?? todo.start ?? this.services.get(deviceKey).clock.today;
      const records: TodoTrackingRecord[] = [];
      // The link may name a day of the series from which this one was split. It has days of its own.
      const ownLink = tick ? { ...link, day: '' } : link;
      for (const each of [day, ...laterDone]) {
        const record = await trackers.recordForTick({ link: ownLink, day: each, isCompleting, anchor });
        if (record === 'cancelled') return null;
        if (record) records.push(record);
      }
      return { isCompleting, earlier, link, records };
    } finally {
      this.asking.delete(pressedDay);
    }
  }

  /** Asks before one press takes the records of many days, with values that nobody knows by heart. */
  private confirmDeletion(laterDays: number): Promise<boolean> {
    return this.services.get(presenterKey).showConfirmDialog({
      title: '改回未完成？',
      message: `这之后已完成的 ${laterDays} 天也会改回未完成，它们自动生成的追踪记录会一起删除。`,
      confirmLabel: '改回未完成',
      destructive: true,
    });
  }

  private showSkipOrCompleteEarlierDialog(openDays: number): Promise<EarlierDays | null> {
    return this.services.get(presenterKey).showChoiceDialog<EarlierDays>({
      title: '存在之前未完成的待办，如何处理？',
      message: `之前还有 ${openDays} 天没有完成。`,
      choices: [
        { value: 'future', label: '跳过之前所有未完成的' },
        { value: 'all', label: '将之前未完成的全部设置为完成' },
      ],
    });
  }

  private applyToSingle(edit: TodoEdit, todo: TodoItem, isCompleted: boolean, { records }: Decision): void {
    const completedAt = isCompleted ? this.services.get(deviceKey).clock.now : null;
    edit.updateTodo(todo.id, stored => stored.copyWith({ isCompleted, completedAt }), {
      trackerRecords: records,
    });
  }

  private applyToSeries(edit: TodoEdit, series: TodoItem, tick: SeriesTick, { earlier, records }: Decision) {
    const options = { trackerRecords: records };
    if (!tick.isCompleting) {
      edit.updateTodo(series.id, stored => withSeriesCompletedThrough(stored, tick.lastDone), options);
      return;
    }
    if (earlier !== 'future') {
      edit.updateTodo(series.id, stored => this.completedThrough(stored, tick.day), options);
      return;
    }
    const writes = changeTodoOccurrence(this.series, {
      series,
      date: tick.day,
      scope: 'future',
      edit: todo => withSeriesCompletedThrough(todo, tick.day),
    });
    edit.apply({ ...writes, added: writes.added.map(todo => this.finished(todo)) }, options);
  }

  /** The series done through this day. If it ends with that, it keeps its sub-tasks as they were done. */
  private completedThrough(series: TodoItem, day: DateTime): TodoItem {
    const next = withSeriesCompletedThrough(series, day);
    const finished = this.finished(next);
    return finished === next ? next : finished.copyWith({ checklist: next.checklistFor(day) });
  }

  private finished(todo: TodoItem): TodoItem {
    return withFinishedMark(this.series.expander, todo, this.services.get(deviceKey).clock.now);
  }
}

function hasValue({ records }: Decision): boolean {
  return records.some(({ value }) => Boolean(value));
}

function isSameLink({ link }: Decision, { trackingLink }: TodoItem): boolean {
  return JSON.stringify(link) === JSON.stringify(trackingLink);
}

function isSameQuestion(asked: SeriesTick | null, now: SeriesTick | null): boolean {
  return (
    asked?.isCompleting === now?.isCompleting &&
    asked?.earlierOpen === now?.earlierOpen &&
    asked?.laterDone.length === now?.laterDone.length
  );
}
