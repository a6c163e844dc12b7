export type EventTexts = Readonly<Record<string, string>>;

const mostKeys = 256;
const longestPart = 64;

const countedByName = new Set(
  `update_note notification_tap create_event update_event create_todo update_todo create_note create_record create_birthday
  create_remember delete_event delete_todo delete_note delete_record update_record update_birthday update_remember
  complete_todo reopen_todo change_theme change_preset_theme switch_todo_group`.split(/\s+/),
);

const countedActions = new Set(
  `action_event_update action_todo_complete action_todo_reopen action_record_update action_record_delete
  action_note_delete`.split(/\s+/),
);

const countedByParameters: Readonly<Record<string, readonly string[]>> = {
  course_action: ['action', 'result', 'format', 'scope'],
  feature_view: ['feature', 'trigger', 'action'],
  vornix_card_view: ['card_operation', 'size'],
  vornix_card_action: ['card_operation', 'size'],
  vornix_feature_action: ['feature', 'action', 'variant'],
  reminder_action: ['feature', 'action'],
  reminder_presented: ['feature', 'action'],
  change_setting: ['key'],
  switch_calendar_view: ['view'],
  open_tool_page: ['page'],
  sync_success: ['type'],
};

/** A key that is the same for events that count as one on a day. Null for those that are all reported. */
export function dailyCapKey(name: string, texts: EventTexts): string | null {
  if (countedByName.has(name)) return name;
  const isCountedAction = name === 'client_action' && countedActions.has(texts.action ?? '');
  const parameters = isCountedAction
    ? ['action']
    : name.startsWith('sync_fail')
      ? ['type']
      : countedByParameters[name];
  return (
    (parameters && [name, ...parameters.map(key => (texts[key] ?? '').slice(0, longestPart))].join(':')) ??
    null
  );
}

export function dailyCapLimit(key: string): 1 | 20 {
  const isWork = /^(create_|update_|delete_|course_action:|client_action:action_)/.test(key);
  return (isWork && key !== 'update_note') || key === 'complete_todo' || key === 'reopen_todo' ? 20 : 1;
}

/**
 * Limits how often an event is reported in a day, so that a busy day does not flood the reports. Days are texts such as
 * "2025-06-18".
 */
export class DailyEventCap {
  private day = '';
  private readonly counts = new Map<string, number>();

  /** Counts an event. False when there were enough of them on that day. */
  reserve(key: string, day: string): boolean {
    if (day !== this.day) this.counts.clear();
    this.day = day;
    const count = this.counts.get(key) ?? 0;
    if (count >= dailyCapLimit(key) || (count === 0 && this.counts.size >= mostKeys)) return false;
    this.counts.set(key, count + 1);
    return true;
  }

  /** Takes back the count of an event that was not stored after all. */
  release(key: string, day: string): void {
    if (day !== this.day) return;
    const count = this.counts.get(key) ?? 0;
    if (count > 1) this.counts.set(key, count - 1);
    else this.counts.delete(key);
  }
}
