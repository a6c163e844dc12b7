/** Half past nine on 18 June 2026 in China. */
export const shareStart = Date.UTC(2026, 5, 18, 1, 30);

/** One item as the app hands it to friends. */
export function sharedItem(changes: object = {}): object {
  const item = {
    id: '1767',
    module_type: 'event',
    title: '看日出',
    start_at_ms: shareStart,
    end_at_ms: shareStart + 3_600_000,
    start_timezone: '',
    end_timezone: '',
    all_day: false,
    location: '东侧观景台',
    description: '多带一件外套',
    category_name: '约会',
    category_color: '#16a34a',
    color: '#16a34a',
    ...changes,
  };
  return { ...item, raw: { ...item, rss_id: 0 } };
}

/** The body of `POST /share`. */
export function shareRequest(changes: object = {}, permissions: object = {}, events = [sharedItem()]) {
  const allowed = {
    allow_save: true,
    allow_ics: true,
    show_location: true,
    show_notes: true,
    show_owner: true,
    ...permissions,
  };
  return {
    share_type: 'event',
    title: '周末去山里',
    summary: '看日出',
    source_name: 'Corvel日历',
    expires_at_ms: 0,
    permissions: allowed,
    privacy: allowed,
    snapshot: { version: 2, event_count: events.length, events },
    ...changes,
  };
}
