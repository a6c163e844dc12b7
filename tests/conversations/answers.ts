/*
 * Reads the cards and messages of a chat as plain values, and works the buttons of those cards.
 * Offered changes get the notation that changesBetween uses for real ones, such as +title for
 * something new and null for something gone, so that both can be judged alike. Confirming runs
 * through the app's own functions, with each card wrapped in a ChatCard. Cards that are done offer
 * nothing more, so what proposalsOf gives depends on whether it is called before or after a
 * confirmation.
 */
import type { AiChatSession } from '../../src/ai/conversation/ai_chat_session.ts';
import { ChatCard } from '../../src/ai/conversation/chat_card.ts';
import type { AiChatMessage, MessageContent } from '../../src/ai/conversation/messages.ts';
import { confirmCoursePlan } from '../../src/ai/courses/confirm_course_plan.ts';
import { formatLeaveGuide } from '../../src/ai/dates/leave_guide.ts';
import { confirmChange } from '../../src/ai/items/confirm_change.ts';
import { confirmDeletion } from '../../src/ai/items/delete_confirm_list.ts';
import { EventListImport } from '../../src/ai/items/event_list_import.ts';
import { scopeOfItem } from '../../src/ai/items/meant_item.ts';
import { tickedItems } from '../../src/ai/items/ticked_items.ts';
import { confirmLocalDataPlan } from '../../src/ai/records/confirm_plan.ts';
import type { LocalData } from '../../src/ai/records/local_data.ts';
import { chosenDrafts, importRecordDrafts } from '../../src/ai/records/record_drafts.ts';
import { answerSegmentsOf } from '../../src/ai/schedule/answer_segments.ts';
import { deviceKey } from '../../src/app_state/device_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import type { DateTime } from '../../src/base/time/date_time.ts';
import type { AgendaItem } from '../../src/events/range/item_source.ts';
import { Note } from '../../src/notes/store/note.ts';
import type { Changes, Fields } from './conversation.ts';
import {
  changedFields,
  dayText,
  type StoredItem,
  stored,
  storedItem,
  storedNote,
  storedRecord,
} from './stored_data.ts';

/** What the buttons of these cards would do. */
export function proposalsOf(services: Services, rows: readonly AiChatMessage[]): Changes {
  const changes: Record<string, Fields | null> = {};
  // The stored data is needed for deletions alone: it tells whether an id belongs to a series.
  const known = stored(services);
  const add = ({ title, fields }: StoredItem) => {
    changes[`+${title}`] = fields;
  };
  for (const { content } of rows) {
    // A done card has already been acted on, so its content is no longer a proposal. Some kinds of
    // content have no isDone at all, hence the check with in.
    if ('isDone' in content && content.isDone) continue;
    if (content.kind === 'eventListImport' || content.kind === 'todoList') {
      const items = content.importType === 'events' ? content.events : content.todos;
      // Unticked entries are left out, since the button would not add them. The spread gives both
      // kinds of card the one items list that tickedItems reads.
      for (const item of tickedItems<AgendaItem>({ ...content, items })) add(storedItem(services, item));
    } else if (content.kind === 'recordListImport') {
      for (const record of chosenDrafts(content)) add(storedRecord(services, record));
    } else if (content.kind === 'deleteConfirm') {
      for (const item of tickedItems(content)) {
        // The first day of a series has the id of the series.
        const repeats = item.id.includes('__') || known.get(item.id)?.fields.repeat !== undefined;
        // Only one day of a series is named with its day. Deleting the single day 01-07 of 开会
        // gives 开会@01-07, ending the series from there gives 开会@后, and any other deletion gives
        // plain 开会.
        const isDay = repeats && scopeOfItem(item) === 'single';
        const day = content.endingIds?.includes(item.id)
          ? '后'
          : dayText(services, item.deviceStart() ?? now(services));
        changes[isDay || day === '后' ? `${item.title}@${day}` : item.title] = null;
      }
    } else if (content.kind === 'localDataPlan') {
      const storedData = (data: LocalData) =>
        data instanceof Note ? storedNote(services, data) : storedRecord(services, data);
      for (const { before, after } of content.plan.entries) {
        const old = storedData(before);
        // The old title stays the key even when the plan renames the entry, and the new title then
        // appears among the changed fields. An entry without an after is a deletion and stays
        // null.
        changes[old.title] = after && changedFields(old, storedData(after));
      }
    } else if (content.kind === 'coursePlan') {
      // A course plan is compared by its preview text, with the dates in spoken form, and not
      // field by field.
      changes[content.title] = { text: spoken(content.preview) };
    } else if (content.kind === 'eventCardList' && content.change) {
      // The card holds the items as they are, so this marks which ones the pending change touches
      // and not what it does to them.
      for (const { title } of content.items) changes[title] = { all: 'yes' };
    } else if (content.kind === 'todoChecklist') add(storedItem(services, content.todo));
  }
  return changes;
}

function now(services: Services): DateTime {
  return services.get(deviceKey).clock.now;
}

/** Confirms a change that is shown, as whoever wanted it does. False when none is shown. */
export async function confirmShown(
  services: Services,
  chat: AiChatSession,
  rows: readonly AiChatMessage[],
): Promise<boolean> {
  // The cards are gathered before the first confirmation. The narrowed content is put back into
  // the message so that the ChatCard has the type that confirmChange takes.
  const asking = rows.flatMap(message => {
    const { content } = message;
    return content.kind === 'eventCardList' && content.change
      ? new ChatCard(chat, { ...message, content })
      : [];
  });
  // One confirmation has to end before the next begins, as they change the same data and the same
  // chat.
  for (const card of asking) await confirmChange(services, chat, card);
  return asking.length > 0;
}

/**
 * Presses the button of one card: the newest that has a button and is not done. Messages without a
 * button are passed over, and if no card is left nothing happens.
 */
export async function press(services: Services, chat: AiChatSession): Promise<void> {
  for (const message of chat.messages.toReversed()) {
    const { content } = message;
    if ('isDone' in content && content.isDone) continue;
    // Being generic, this keeps the narrowed type of the content, which the confirming functions
    // below need.
    const cardOf = <Content extends MessageContent>(own: Content) =>
      new ChatCard(chat, { ...message, content: own });
    if (content.kind === 'eventListImport' || content.kind === 'todoList')
      return new EventListImport(services, cardOf(content)).confirm();
    if (content.kind === 'recordListImport') return importRecordDrafts(services, cardOf(content));
    if (content.kind === 'deleteConfirm') return confirmDeletion(services, cardOf(content));
    if (content.kind === 'localDataPlan') return confirmLocalDataPlan(services, cardOf(content));
    if (content.kind === 'coursePlan') return confirmCoursePlan(services, cardOf(content));
    if (content.kind === 'eventCardList' && content.change)
      return confirmChange(services, chat, cardOf(content));
  }
}

// The text of a message that can be read.

export function textOf(services: Services, content: MessageContent): string {
  // Fields that are empty are missing from a StoredItem, so the defaults keep the word undefined
  // out of the line.
  const lineOf = ({ title, fields: { at = '', place = '' } }: StoredItem) => `${title} ${at} ${place}`;
  const linesOf = (items: readonly AgendaItem[]) => items.map(item => lineOf(storedItem(services, item)));
  switch (content.kind) {
    case 'text':
      // Status texts are no part of the answer, so an expected word in one does not count.
      return content.isStatus ? '' : content.text;
    case 'markdown':
      // Segments other than markdown are written as JSON, so that words inside them can still be
      // found.
      return answerSegmentsOf(content, false)
        .map(segment => ('markdown' in segment ? segment.markdown : JSON.stringify(segment)))
        .join('\n');
    case 'leavePlan':
      return formatLeaveGuide(content.plan);
    case 'eventCardList':
    case 'deleteConfirm':
      return [
        'text' in content ? content.text : '',
        ...('changes' in content ? (content.changes ?? []) : []),
        unusedOf(content),
        ...linesOf(content.items),
      ].join('\n');
    case 'eventListImport':
    case 'todoList':
      return [
        unusedOf(content),
        ...linesOf(content.importType === 'events' ? content.events : content.todos),
      ].join('\n');
    case 'recordListImport':
      return content.records.map(({ name, value, unit }) => name + value + unit).join('\n');
    case 'specialEventCard':
      return [content.text, ...linesOf(content.events)].join('\n');
    case 'localDataPlan':
    case 'coursePlan':
      return `${content.title}\n${content.preview}`;
    case 'navLink':
      return content.text;
    default:
      return '';
  }
}

/**
 * Gives the part of a request that a card reports as not used, or an empty text.
 */
function unusedOf(content: object): string {
  return 'unused' in content && content.unused ? `没用上：${content.unused}` : '';
}

/** Writes dates in a text as 1月7日, so that whoever expects one finds it. */
export function spoken(text: string): string {
  // The lookarounds keep clock times and longer numbers out: 10:00-11:30 stays as it is because 00
  // follows a colon. 2026-01-07 loses its year and becomes 1月7日, and 01-07~01-09 becomes
  // 1月7日~1月9日.
  return text.replace(
    /(?<![\d:])(?:\d{4}-)?(\d\d)-(\d\d)(?![\d:-])/g,
    (_, month, day) => `${+month}月${+day}日`,
  );
}
