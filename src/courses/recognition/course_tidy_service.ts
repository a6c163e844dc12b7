import { extractJsonBlock } from '../../ai_client/extract_json_block.ts';
import { patiently } from '../../ai_client/patience.ts';
import type { Skills } from '../../ai_client/skills.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import type { Clock } from '../../base/time/clock.ts';
import { applyTidyReply } from './apply_tidy_reply.ts';
import { stripPeriodText, stripWeekText } from './cell_texts.ts';
import type { RecognizedCourse } from './recognition_result.ts';

interface TidyOutcome {
  /** The courses that were asked about. */
  readonly courses: readonly RecognizedCourse[];
  /** What the user is told. Null when all went well. */
  readonly message: string | null;
}

const mostCourses = 60;
const mostBytes = 48_000;
/** How long the service may take, and how long the app waits, in milliseconds. */
const budget = 5_000;
const longestWait = 6_000;

/** Whether the cell of a course says more than was understood. */
export function needsTidy({ course, source }: RecognizedCourse): boolean {
  const { name, teacher, defaultLocation, notes } = course;
  if (notes !== '' || /[\s/／|,，()（）]|\d{3,4}/.test(name)) return true;
  const rest = [name, teacher, defaultLocation]
    .filter(text => text !== '')
    .reduce((text, known) => text.replaceAll(known, ''), stripPeriodText(stripWeekText(source)));
  return rest.replace(/任课教师|任课|教师|老师|上课地点|教室|地点|[\s:：,，;；/／|()（）]+/g, '') !== '';
}

/** Asks the assistant's service which part of a cell is the teacher, the room, or a remark. */
export class CourseTidyService {
  constructor(
    private readonly skills: Pick<Skills, 'request'>,
    private readonly clock: Pick<Clock, 'after'>,
  ) {}

  /** Asks about the courses that need it. Fails only when it is stopped: without an answer all stays as it is. */
  async tidy(courses: readonly RecognizedCourse[], signal: AbortSignal): Promise<TidyOutcome> {
    const asked = new Map(
      courses
        .map((course, at) => [`c${at}`, course] as const)
        .filter(([, course]) => needsTidy(course))
        .slice(0, mostCourses),
    );
    if (asked.size === 0) return { courses: [], message: null };
    try {
      const { courses: tidied, isPartial } = await this.ask(asked, signal);
      return {
        courses: tidied,
        message: isPartial ? '部分课程信息无法确定，已保留原识别结果，请核对。' : null,
      };
    } catch (error) {
      if (signal.aborted) throw error;
      return { courses: [], message: '智能整理暂不可用，已保留原始识别结果，请核对老师和教室。' };
    }
  }

  private async ask(asked: ReadonlyMap<string, RecognizedCourse>, signal: AbortSignal) {
    const courses = [...asked].map(([id, { source, course }]) => {
      const { name, teacher, defaultLocation: location, notes } = course;
      return { id, source, name, teacher, location, notes };
    });
    const size = new TextEncoder().encode(JSON.stringify(courses)).length;
    if (size > mostBytes) throw new FormatError('课程信息过多');
    const text = await patiently({ clock: this.clock, signal, longest: longestWait }, limit =>
      this.skills.request('recognize-course', { mode: 'text', courses, cleanupBudgetMs: budget }, limit),
    );
    const reply: unknown = JSON.parse(extractJsonBlock(text));
    if (!isJsonObject(reply)) throw new FormatError('课程整理结果无效');
    if (reply.error !== undefined && reply.error !== null) throw new FormatError(String(reply.error));
    return applyTidyReply(asked, reply);
  }
}
