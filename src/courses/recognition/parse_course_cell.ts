import { isHeading, parseWeekMask, plainWeekText, stripPeriodText, stripWeekText } from './cell_texts.ts';

/** A course as its cell describes it. */
export interface TableCellCourse {
  readonly name: string;
  readonly teacher: string;
  readonly location: string;
  readonly notes: string;
  readonly weekMask: string;
  readonly source: string;
}

const names = '[一-龥·A-Za-z]+(?:\\s*[/／、,，&和及]\\s*[一-龥·A-Za-z]+)*';
const teachers = [new RegExp(`(?:任课教师|教师|老师|任课)\\s*[:：]\\s*(${names})`), /([一-龥·]{1,8})老师/];
const onlyTeachers = [
  /^(?:任课教师|教师|老师|任课)\s*[:：]?\s*(.+)$/,
  /^(.+?)\s*老师$/,
  /^\s*[（(]\s*([^（）()\n]{1,30})\s*[）)]\s*$/,
];
const allNames = new RegExp(`^${names}$`);
const rooms = [
  /(?:教室|地点|上课地点)\s*[:：]\s*([^\n,，;；]{1,30})/,
  /((?<![一-龥])(?:[A-Za-z]\s*[-]?)?\d{3,4}(?:教室)?(?!\s*周)|[一-龥A-Za-z0-9-]{1,16}(?:教学楼|实验室|教室|体育馆|图书馆|操场|校区|楼)(?:[A-Za-z]?\d{1,4})?)/,
];
const longestName = 50;

/** Reads a cell. Null when it names no course. */
export function parseCourseCell(text: string, weekCount: number): TableCellCourse | null {
  const source = plainWeekText(text.replaceAll('\r', '\n').trim());
  const withoutWeeks = stripWeekText(source);
  if (isHeading(withoutWeeks)) return null;
  const [teacher, withoutTeacher] = takeFirst(stripPeriodText(withoutWeeks), teachers);
  const [location, rest] = takeFirst(withoutTeacher, rooms);
  const [name, ...notes] = rest
    .split(/[\n|;；]+|\s{2,}/)
    .map(piece => piece.replace(/^[,，\s]+|[,，\s]+$/g, ''))
    .filter(piece => piece !== '');
  if (name === undefined || name.length > longestName || /^\d{1,2}[:：]\d{2}/.test(name)) return null;
  const weekMask = parseWeekMask(source, weekCount);
  return { name, teacher, location, notes: notes.join(' · '), weekMask, source };
}

/** The teacher in a cell below that of the course. Null when there is more in it than a name. */
export function teacherOnlyText(text: string): string | null {
  const plain = text.replaceAll('\r', '\n').trim();
  const found = onlyTeachers.map(pattern => pattern.exec(plain)?.[1]?.trim()).find(Boolean) ?? '';
  return allNames.test(found) && !/单周|双周|单双|每周/.test(found) ? found : null;
}

/** What the first pattern that fits has found, and the text without it. */
function takeFirst(text: string, patterns: readonly RegExp[]): readonly [found: string, rest: string] {
  for (const pattern of patterns) {
    const match = pattern.exec(text);
    if (match) return [(match[1] ?? '').trim(), text.replace(match[0], () => ' ')];
  }
  return ['', text];
}
