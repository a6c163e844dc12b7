import { readCsvText } from '../../base/csv/csv_field.ts';

/**
 * The words in a heading by which people and programs mean a column, the surest first. A heading belongs to the first
 * column that knows a word of it. What a reminder or a log of changes says is no time of the event.
 */
const words = {
  none: /提醒|remind|创建|修改|更新|created|modified|updated|时区|zone/,
  recurrence: /循环|重复|recurr|repeat|rrule/,
  allDay: /全天|整天|all.?day/,
  end: /结束|截止|终止|(^|[\W_])end|dtend/,
  start: /开始|起始|start|begin/,
  day: /日期|时间|date|time|when/,
} as const;

const textWords = {
  title: [
    '标题',
    'title',
    '主题',
    'subject',
    'summary',
    '名称',
    'name',
    '课程',
    '日程',
    '活动',
    '事项',
    '事件',
    'event',
    '内容',
  ],
  location: ['地点', 'location', '位置', '场所', '教室', '会议室', 'place', 'where'],
  description: ['描述', 'description', '说明', '备注', '详情', 'notes', '内容', 'details'],
} as const;

type EventColumn = keyof typeof words | keyof typeof textWords;

/** Where the columns of a table are, whatever they are called. */
export class EventColumns {
  private readonly places = new Map<EventColumn, readonly number[]>();

  constructor(header: readonly string[]) {
    const names = header.map(name => name.trim().toLowerCase());
    const free = new Set(names.keys());
    const take = (column: EventColumn, found: readonly number[]) => {
      this.places.set(column, found);
      for (const place of found) free.delete(place);
    };
    for (const [column, pattern] of Object.entries(words) as [keyof typeof words, RegExp][]) {
      take(
        column,
        [...free].filter(place => pattern.test(names[place] ?? '')),
      );
    }
    for (const [column, known] of Object.entries(textWords) as [
      keyof typeof textWords,
      readonly string[],
    ][]) {
      const word = known.find(word => [...free].some(place => names[place]?.includes(word)));
      const place = [...free].find(place => word !== undefined && names[place]?.includes(word));
      take(column, place === undefined ? [] : [place]);
    }
  }

  /** Whether the table has the columns without which there are no events. */
  get isWhole(): boolean {
    return this.has('title') && (this.has('start') || this.has('day'));
  }

  /** The text of a column. Date and time may stand in two cells. */
  read(row: readonly string[], column: EventColumn): string {
    const cells = this.places.get(column)?.map(place => readCsvText(row[place] ?? ''));
    return cells?.length === 1
      ? (cells[0] ?? '')
      : (cells ?? [])
          .map(cell => cell.trim())
          .join(' ')
          .trim();
  }

  private has(column: EventColumn): boolean {
    return (this.places.get(column)?.length ?? 0) > 0;
  }
}
