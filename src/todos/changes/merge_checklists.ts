import { mergeStringLists } from '../../base/text/merge_string_lists.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';

type Checklist = Pick<TodoItem, 'checklist'>;
/** Sub-tasks in the order of their list, by names that hold for the time of a merge. */
type Entries = ReadonlyMap<string, TodoChecklistItem>;
interface Placing {
  /** Whether the entry stands where the former one stood. */
  readonly isInPlace: boolean;
  /** Whether the entry and the former one stand between the same others, as far as those are known by now. */
  readonly isBetween: boolean;
}
type IsSame = (entry: TodoChecklistItem, former: TodoChecklistItem, placing: Placing) => boolean;

/**
 * Ways to know an entry again, the surest first. Several entries may say the same, and any of them may be corrected.
 */
const waysToKnow: readonly IsSame[] = [
  (entry, former, { isInPlace }) => isInPlace && isSameText(entry, former) && isSameSecond(entry, former),
  (entry, former) => isSameText(entry, former) && isSameSecond(entry, former),
  (entry, former, { isInPlace }) => isInPlace && isSameText(entry, former),
  (entry, former) => isSameText(entry, former) && entry.isCompleted === former.isCompleted,
  isSameText,
  // Many entries are made in the same second, so their places have to fit, too.
  (entry, former, { isBetween }) => isBetween && secondOf(entry) === secondOf(former),
  (entry, former, { isInPlace }) => isInPlace && secondOf(entry) === secondOf(former),
  isSameSecond,
];

/** The stored list with what was added, deleted, corrected and ticked here since both were like `opened`. */
export function mergeChecklists(
  stored: Checklist,
  edited: Checklist,
  opened: Checklist,
): readonly TodoChecklistItem[] {
  if (textOf(edited) === textOf(opened)) return stored.checklist;
  if (textOf(stored) === textOf(opened)) return edited.checklist;
  const former = new Map(opened.checklist.map((entry, place) => [`${place}`, entry]));
  const found = [edited, stored].map(({ checklist }) => nameEntries(checklist, former));
  const [own = former, other = former] = found.map((entries, side) =>
    withCorrected(entries, former, found[1 - side]),
  );
  const [before, here, there] = [[...former.keys()], [...own.keys()], [...other.keys()]];
  const names = mergeStringLists(before, here, there);
  const isMoved =
    here.filter(name => former.has(name)).join() !== before.filter(name => own.has(name)).join();
  const placed = isMoved ? [...new Set([...here.filter(name => names.includes(name)), ...names])] : names;
  return placed.flatMap(name => mergeEntry(own.get(name), other.get(name), former.get(name)) ?? []);
}

/** Names the entries: a known one by its former place, a new one by its text, so that what both have added is one. */
function nameEntries(checklist: readonly TodoChecklistItem[], former: Entries): Entries {
  const left = new Map(former);
  const names: string[] = [];
  for (const isSame of waysToKnow) {
    for (const [place, entry] of checklist.entries()) {
      if (names[place] !== undefined) continue;
      const before = Number(names.slice(0, place).findLast(name => name !== undefined) ?? -1);
      const after = Number(names.slice(place + 1).find(name => name !== undefined) ?? former.size);
      const alike = [...left].filter(([at, old]) => {
        const [isInPlace, isBetween] = [at === `${place}`, Number(at) > before && Number(at) < after];
        return isSame(entry, old, { isInPlace, isBetween });
      });
      const [found] = alike.toSorted(([, a], [, b]) => sharedLetters(entry, b) - sharedLetters(entry, a));
      if (!found) continue;
      names[place] = found[0];
      left.delete(found[0]);
    }
  }
  const entries = new Map<string, TodoChecklistItem>();
  for (const [place, entry] of checklist.entries()) {
    let name = names[place] ?? `new ${entry.content}`;
    while (entries.has(name)) name += ' again';
    entries.set(name, entry);
  }
  return entries;
}

/**
 * Renames entries that were corrected on one side and deleted on the other. They stay: somebody has just written them.
 */
function withCorrected(entries: Entries, former: Entries, others: Entries | undefined): Entries {
  return new Map(
    Array.from(entries, ([name, entry]) => {
      const isCorrected = former.has(name) && former.get(name)?.content !== entry.content;
      return [isCorrected && !others?.has(name) ? `corrected ${name}` : name, entry];
    }),
  );
}

function mergeEntry(
  own: TodoChecklistItem | undefined,
  other: TodoChecklistItem | undefined,
  former: TodoChecklistItem | undefined,
): TodoChecklistItem | undefined {
  if (!own || !other) return own ?? other;
  const isCorrected = former && own.content !== former.content;
  const isTicked = own.isCompleted !== (former?.isCompleted ?? false);
  const { isCompleted, completedAt } = isTicked ? own : other;
  return other.copyWith({ content: (isCorrected ? own : other).content, isCompleted, completedAt });
}

/** Whatever tells two lists apart. Times do not, since the cloud has them in seconds only. */
function textOf({ checklist }: Checklist): string {
  return JSON.stringify(checklist.map(({ content, isCompleted }) => [content, isCompleted]));
}

/** Number of letters that a corrected text shares with the former one. Whoever corrects a text keeps most of it. */
function sharedLetters({ content }: TodoChecklistItem, former: TodoChecklistItem): number {
  return [...content].filter(letter => former.content.includes(letter)).length;
}

function isSameText(entry: TodoChecklistItem, former: TodoChecklistItem): boolean {
  return entry.content === former.content;
}

function isSameSecond(entry: TodoChecklistItem, former: TodoChecklistItem): boolean {
  return secondOf(entry) !== null && secondOf(entry) === secondOf(former);
}

function secondOf({ createdAt }: TodoChecklistItem): number | null {
  return createdAt && Math.floor(createdAt.instant / 1000);
}
