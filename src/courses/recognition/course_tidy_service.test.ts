/*
 * Tests which courses `CourseTidyService` asks about and what it makes of good, incomplete and
 * broken answers. The courses come from the real table parser, and a mocked `request` returns each
 * answer as JSON text. The first test lets the app's own rules answer, the second feeds fixed
 * answers.
 */
import { expect, test, vi } from 'vitest';
import { answerByRules } from '../../ai/rules/answer_by_rules.ts';
import type { SkillBody } from '../../ai_client/skills.ts';
import { CourseTidyService } from './course_tidy_service.ts';
import { parseTimetableTable } from './parse_timetable_table.ts';

/**
 * Gives three courses. 高等数学A keeps 李建国 and 教一201 as notes, 体育（篮球） has brackets in its name, and 音乐
 * has nothing left to sort out.
 */
const table = [
  ['', '周一', '周二', '周三'],
  ['第1节', '高等数学A\n1-16周\n李建国\n教一201', '体育（篮球）\n(刘强)\n东操场', '音乐'],
];
const { courses } = parseTimetableTable(table, 16);
const signal = new AbortController().signal;

/** The courses after the service has answered so. */
async function tidy(answer: (body: SkillBody) => unknown, all = courses) {
  const request = vi.fn(async (_: string, body: SkillBody) => JSON.stringify(answer(body)));
  // This clock never runs the callback it is given, so the longest wait cannot end a test.
  const service = new CourseTidyService({ request }, { after: () => () => {} });
  const { courses: tidied, message } = await service.tidy(all, signal);
  const lines = tidied.map(({ course: { name, teacher, defaultLocation, notes } }) =>
    [name, teacher, defaultLocation, notes].join(' | '),
  );
  return { lines, message, request };
}

test('the rules of the service find teachers and rooms; a course that is clear is not asked about', async () => {
  const { lines, message, request } = await tidy(body => answerByRules('recognize-course', body));
  expect(lines).toEqual(['高等数学A | 李建国 | 教一201 | ', '体育（篮球） | 刘强 | 东操场 | ']);
  expect(message).toBeNull();
  // The list must match in length too, so a question about 音乐 as `c2` would fail here.
  expect(request.mock.calls[0]?.[1]).toMatchObject({ mode: 'text', courses: [{ id: 'c0' }, { id: 'c1' }] });
  // Of the room only the number was known before.
  const building = parseTimetableTable(
    [
      ['', '周一', '周二'],
      ['1', '统计学\nA座\n305', ''],
    ],
    16,
  ).courses;
  const whole = await tidy(body => answerByRules('recognize-course', body), building);
  expect(whole.lines).toEqual(['统计学 |  | A座 305 | ']);
  // Only 音乐 is left. An empty answer would lead to the message that the service is unavailable, so
  // the null shows that the service returned before asking.
  const clear = await tidy(() => ({}), courses.slice(2));
  expect([clear.request.mock.calls, clear.message]).toEqual([[], null]);
});

const partial = '部分课程信息无法确定，已保留原识别结果，请核对。';
const unavailable = '智能整理暂不可用，已保留原始识别结果，请核对老师和教室。';
const maths = { id: 'c0', name: '高等数学A', teacher: '李建国', location: '教一201', notes: '' };
/**
 * The empty location does not erase what was read: the expected lines still have 东操场.
 */
const sport = { id: 'c1', name: '体育', teacher: '刘强', location: '', notes: '篮球' };

// Tidied courses come in the order of the answer. A missing course or a teacher that the cell does
// not name costs only the partial message, and the displaced 李建国 moves to the notes. A repeated or
// unknown id voids the whole answer, which leaves no lines.
test.each<[string, unknown, string[], string | null]>([
  [
    'in other pieces',
    { courses: [sport, maths] },
    ['体育 | 刘强 | 东操场 | 篮球', '高等数学A | 李建国 | 教一201 | '],
    null,
  ],
  [
    'with a teacher whom the cell does not name',
    { courses: [{ ...maths, teacher: '王芳' }, sport] },
    ['高等数学A |  | 教一201 | 李建国', '体育 | 刘强 | 东操场 | 篮球'],
    partial,
  ],
  ['of one course', { courses: [maths] }, ['高等数学A | 李建国 | 教一201 | '], partial],
  ['of one course twice', { courses: [maths, maths] }, [], unavailable],
  ['of a course that nobody asked about', { courses: [{ ...maths, id: 'c2' }] }, [], unavailable],
  ['without courses', {}, [], unavailable],
  ['with an error', { error: '忙', courses: [maths, sport] }, [], unavailable],
  ['that is a list', [maths, sport], [], unavailable],
])('an answer %s', async (_, answer, expected, message) => {
  const outcome = await tidy(() => answer);
  expect([outcome.lines, outcome.message]).toEqual([expected, message]);
});
