import { parseInteger } from '../../base/text/stored_values.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { itemDuration, occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoItem } from '../model/todo_item.ts';
import type { DaySpan } from '../store/day_changes.ts';
import { daysOfSpan } from './item_days.ts';
import type { AgendaItem } from './item_source.ts';
