const timetableFields = [
  ...['name', 'term_start', 'term_end', 'total_weeks', 'week_start', 'timezone', 'periods', 'enabled'],
  ...['show_in_calendar', 'reminder_minutes_before'],
];
const courseFields = [
  ...['timetable_uuid', 'name', 'teacher', 'default_location', 'color_argb', 'notes', 'meetings'],
  ...['reminders_minutes_before', 'enabled', 'skip_holidays'],
];

interface CourseOperation {
  readonly params: readonly string[];
  /** Title of the card that proposes the change. Missing for operations that only look something up. */
  readonly title?: string;
}

/** What the service may do with the timetable, and the parameters that it gives. */
const courseOperations: ReadonlyMap<string, CourseOperation> = new Map(
  Object.entries({
    list_timetables: { params: [] },
    get_timetable: { params: ['timetable_uuid'] },
    create_timetable: { title: '创建课程表', params: timetableFields },
    update_timetable: { title: '修改课程表', params: ['timetable_uuid', ...timetableFields] },
    delete_timetable: { title: '删除课程表及其全部课程', params: ['timetable_uuid'] },
    list_courses: { params: ['timetable_uuid', 'keyword'] },
    get_course: { params: ['course_uuid'] },
    create_course: { title: '添加课程', params: courseFields },
    update_course: { title: '修改课程', params: ['course_uuid', ...courseFields] },
    delete_course: { title: '删除整门课程', params: ['course_uuid'] },
    list_course_occurrences: { params: ['timetable_uuid', 'course_uuid', 'keyword', 'start', 'end'] },
    list_course_exceptions: { params: ['timetable_uuid', 'course_uuid'] },
    delete_course_exception: { title: '恢复原排课', params: ['exception_uuid'] },
    adjust_course_occurrence: {
      title: '调整课程',
      params: [
        ...['timetable_uuid', 'occurrence_key', 'scope', 'action', 'target_date', 'target_start_period'],
        ...['target_end_period', 'target_location', 'reason', 'keep_reminders'],
      ],
    },
  }),
);

export function isCourseOperation(name: string): boolean {
  return courseOperations.has(name);
}

/** Title of an operation that changes something; empty for one that only looks something up. */
export function courseOperationTitle(name: string): string {
  return courseOperations.get(name)?.title ?? '';
}

export function paramsOfOperation(name: string): readonly string[] {
  return courseOperations.get(name)?.params ?? [];
}
