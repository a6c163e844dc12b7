import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { Course } from '../data/course.ts';
import type { RecognizedCourse } from './recognition_result.ts';

interface TidiedCourses {
  readonly courses: readonly RecognizedCourse[];
  /** Whether something of them could not be told for certain, and is as it was. */
  readonly isPartial: boolean;
}

/** What the service says of a course. Null for what its cell does not say. */
type FoundTexts = Readonly<Record<'name' | 'teacher' | 'location' | 'notes', string | null>>;

const separators = String.raw`\s·、,，/／|:：;；()（）`;
const separator = new RegExp(`[${separators}]`, 'g');
/** Characters that stand around a value in the notes, and in a name. */
const noteEdge = String.raw`[\s·、,，/／|;；()（）]`;
const nameEdge = String.raw`[\s|/／;；,，]`;
const longestValue = 200;

/**
 * Takes over what the service says of the courses that it was sent, by their ids: only what stands in their cells.
 * Fails when it speaks of anything else.
 */
export function applyTidyReply(
  sent: ReadonlyMap<string, RecognizedCourse>,
  { courses: answers }: JsonObject,
): TidiedCourses {
  if (!Array.isArray(answers)) throw new FormatError('课程整理结果无效');
  const tidied = new Map<string, RecognizedCourse>();
  let isPartial = answers.length < sent.size;
  for (const answer of answers) {
    const id = isJsonObject(answer) && typeof answer.id === 'string' ? answer.id : '';
    const recognized = sent.get(id);
    if (!recognized || tidied.has(id)) throw new FormatError('课程整理对象不一致');
    const source = compactText(recognized.source);
    const read = (key: string) => acceptableText(answer[key], source);
    const values = { name: read('name'), teacher: read('teacher'), location: read('location') };
    if (!values.name || values.teacher === null || values.location === null) isPartial = true;
    const course = tidiedCourse(recognized.course, { ...values, notes: read('notes') });
    tidied.set(id, { ...recognized, course });
  }
  return { courses: [...tidied.values()], isPartial };
}

function compactText(text: string): string {
  return text.replace(separator, '');
}

/** The text, or null when the cell does not say it. */
function acceptableText(value: unknown, source: string): string | null {
  if (typeof value !== 'string' || value.length > longestValue) return null;
  const compact = compactText(value);
  return value.trim() === '' || (compact !== '' && source.includes(compact)) ? value.trim() : null;
}

/** The course with the texts that were found. An empty one takes nothing away. */
function tidiedCourse(before: Course, { name, teacher, location, notes }: FoundTexts): Course {
  const found = before.copyWith({
    name: name || before.name,
    teacher: teacher || before.teacher,
    defaultLocation: location || before.defaultLocation,
  });
  const others = [found.teacher, found.defaultLocation, found.notes].filter(text => text !== '');
  const ownName = others.reduce(
    (text, other) =>
      text.replace(new RegExp(`(^|${nameEdge})${escaped(other)}(?=$|${nameEdge})`, 'g'), (_, edge) => edge),
    found.name,
  );
  const course = found.copyWith({ name: ownName.trim() || found.name });

  // Of A楼305, only 305 was known before: A楼 still stands in the notes.
  const room = compactText(course.defaultLocation);
  const formerRoom = compactText(before.defaultLocation);
  const building = formerRoom !== '' && room.endsWith(formerRoom) ? room.slice(0, -formerRoom.length) : '';
  const kept = cleanNotesText(course.notes, course, building);
  const added = cleanNotesText(notes ?? '', course);
  const isKnown = compactText(kept).includes(compactText(added));
  return course.copyWith({ notes: isKnown ? kept : [kept, added].filter(text => text !== '').join(' · ') });
}

/** The notes without what the fields of the course say already. */
function cleanNotesText(notes: string, { name, teacher, defaultLocation }: Course, building = ''): string {
  const place = '(?:上课地点|教室|地点)';
  const labels = new Map([
    [name, '(?:课程名称|课程|科目)'],
    [teacher, '(?:任课教师|授课教师|教师|老师|任课)'],
    [defaultLocation, place],
    ...(building.length >= 2 ? [[building, place] as const] : []),
  ]);
  let text = notes;
  for (const [value, label] of labels) {
    const characters = [...compactText(value)].map(escaped);
    if (characters.length === 0) continue;
    const said = `(?:${label}\\s*[:：]?\\s*)?${characters.join(`[${separators}]*`)}`;
    text = text.replace(new RegExp(`(^|${noteEdge})${said}(?=$|${noteEdge})`, 'g'), (_, edge) => edge);
  }
  return text.replace(new RegExp(`^${noteEdge}+|${noteEdge}+$`, 'g'), '');
}

function escaped(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&');
}
