import { SkillError } from '../../ai_client/skill_error.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import type { Timetable } from '../../courses/data/timetable.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { timetableText } from './confirm_course_plan.ts';
import { budgetCourseSections, courseContextForService, courseMemory } from './course_data.ts';
import { courseOperationTitle, isCourseOperation } from './course_operations.ts';
import { type CourseOperationResult, CourseToolExecutor } from './course_tool_executor.ts';
import { describeCourseOperationPreview } from './describe_course_operation.ts';
import { withLessonsAsked } from './lessons_asked.ts';

export const queryCourse = courseHandler(false);
export const manageCourse = courseHandler(true);

/** Shows what was found, or what is to be changed. A `FormatError` holds all that there is to say. */
function courseHandler(mayChange: boolean): ActionHandler {
  return async request => {
    request.showProgress('', '正在查看课程表…');
    const courses = request.services.get(courseManagerKey);
    await courses.whenLoaded();
    const terms = termsAsked(request);
    const names = terms.length > 1 || courses.termsMeant().length > 1;
    try {
      if (mayChange && terms.length > 1) {
        throw new FormatError(`请说明是哪个课表的课：${terms.map(({ name }) => name).join('，还是')}。`);
      }
      const found: string[] = [];
      for (const term of terms.length > 0 ? terms : [null]) {
        found.push(...(await carryOut(request, { mayChange, term, names })));
      }
      if (found.length > 0) request.addMarkdownMessage(found.join('\n\n'));
    } catch (error) {
      if (!(error instanceof FormatError)) throw error;
      request.addAssistantText(error.message);
    }
  };
}

/**
 * The terms that a question is about. Of those that run side by side, these are the ones that are named or have a named
 * course.
 */
function termsAsked({ services, question }: ActionRequest): readonly Timetable[] {
  const courses = services.get(courseManagerKey);
  const terms = courses.termsMeant({ words: question });
  const having = terms.filter(({ uuid }) =>
    courses.coursesOfTimetable(uuid).some(({ name }) => question.includes(name)),
  );
  return terms.length > 1 && having.length > 0 ? having : terms;
}

interface Asked {
  readonly mayChange: boolean;
  readonly term: Timetable | null;
  /** Whether the answer has to name the term, because there are several. */
  readonly names: boolean;
}

/** Proposes a change on a card, or gives what was found. */
async function carryOut(request: ActionRequest, asked: Asked): Promise<readonly string[]> {
  const courses = request.services.get(courseManagerKey);
  const name = asked.names ? (asked.term?.name ?? '') : '';
  const { operation, result, write } = await planCourseOperation(request, asked);
  if (!write) return [foundText(request, result, name)];
  request.addCard({
    kind: 'coursePlan',
    title: [courseOperationTitle(operation), name].filter(Boolean).join(' · '),
    preview: describeCourseOperationPreview(courses, result),
    plan: { operation, result, write, timetable: timetableText(courses.all) },
  });
  return [];
}

function foundText(request: ActionRequest, found: JsonObject, name: string): string {
  const result = withLessonsAsked(found, request.question);
  const courses = request.services.get(courseManagerKey);
  const preview = describeCourseOperationPreview(courses, result, true);
  const text = `问题：${request.question}\n${describeCourseOperationPreview(courses, result)}`;
  request.recordQueryResult(text, '课程表查询', courseMemory(result));
  return name === '' ? preview : `**${name}**\n\n${preview}`;
}

const mostAttempts = 3;

interface PlannedOperation extends CourseOperationResult {
  readonly operation: string;
}

/**
 * Asks the service what to do. Often it knows which change is meant only after it has looked something up, so it may
 * ask for that first. When an operation is refused it hears why, and may try once more.
 */
async function planCourseOperation(
  request: ActionRequest,
  { mayChange, term }: Asked,
): Promise<PlannedOperation> {
  const { services, context } = request;
  const executor = new CourseToolExecutor(services, term);
  let data = courseContextForService(services.get(courseManagerKey), context.recentEntityMaps, term);
  let wasRefused = false;
  for (let attempt = 1; attempt <= mostAttempts; attempt++) {
    const { operation, params } = await requestCourseOperation(request, data);
    if (!mayChange && courseOperationTitle(operation) !== '') {
      throw new FormatError('查询不能执行课程修改，请明确要修改的内容。');
    }
    try {
      const done = executor.execute(operation, params);
      if (done.write || !mayChange) return { operation, ...done };
      data = {
        ...data,
        resolved_query: { operation, params, result: budgetCourseSections(done.result) },
      };
    } catch (error) {
      if (!(error instanceof FormatError) || wasRefused || attempt === mostAttempts) throw error;
      wasRefused = true;
      const advice = '修正参数格式；若缺少真实目标或必要信息请澄清。';
      data = { ...data, validation_error: `上次计划没有执行：${error.message}。${advice}` };
    }
  }
  throw new FormatError('请指定需要调整的课程及修改范围。');
}

async function requestCourseOperation(
  request: ActionRequest,
  courseData: JsonObject,
): Promise<{ readonly operation: string; readonly params: JsonObject }> {
  const answer = await request.ask('parse-course-operation', { courseData: JSON.stringify(courseData) });
  if (!isJsonObject(answer)) throw new SkillError('refused');
  const operation = textForm(answer.operation) ?? '';
  const clarification = textForm(answer.clarification)?.trim() ?? '';
  if (operation === '' || clarification !== '') {
    throw new FormatError(clarification || '请补充课程名称、日期和节次。');
  }
  const { params } = answer;
  if (!isCourseOperation(operation) || !isJsonObject(params)) {
    throw new FormatError('课程操作解析不完整，请重新描述');
  }
  return { operation, params };
}
