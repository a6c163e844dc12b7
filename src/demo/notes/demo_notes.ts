import type { Services } from '../../app_state/services.ts';
import { Note, noteTime } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { canLock } from '../can_lock.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';
import { type ExampleNote, everydayNotes } from './everyday_notes.ts';
import { notesOfTwoWeeks } from './notes_of_two_weeks.ts';
import { planningNotes } from './planning_notes.ts';

/** Stores the notes. Those that the user has changed since the last time stay as they are. */
export async function seedDemoNotes(services: Services, clock: DemoSeedClock): Promise<void> {
  const examples = [...everydayNotes(clock), ...planningNotes(clock), ...notesOfTwoWeeks(clock)];
  const now = noteTime(clock.now.instant);
  const isLocking = await canLock(services);
  await services.get(noteManagerKey).change(edit => {
    for (const [index, example] of examples.entries()) {
      const isLock = isLocking && example.isLock;
      const note = noteOf(example).copyWith({ id: `${-index - 1}`, isLock, createdAt: now, updatedAt: now });
      const stored = edit.getNote(note.id);
      if (!stored || isUnchanged(stored)) edit.createNote(note, { sync: false, touch: false });
    }
  });
}

/** Whether a note is one of the examples. The user's own have numbers above 0. */
export function isDemoNote({ id }: Note): boolean {
  return Number(id) < 0;
}

function isUnchanged({ createdAt, updatedAt }: Note): boolean {
  return createdAt.isSameMoment(updatedAt);
}

function noteOf({ date, title, content, ...fields }: ExampleNote): Note {
  return new Note({
    ...fields,
    title,
    // The title is also the first line of the text, or else the note would get another title once it is edited. The
    // line breaks are there for whoever reads the examples in these files, and would stand in the note.
    content: `<h1>${title}</h1>${content.replace(/\s*\n\s*/g, '')}`,
    year: date?.year,
    month: date?.month,
    day: date?.day,
  });
}
