/** Whether the timetable shows the week as a grid, or its lessons day by day. */
export type CourseViewMode = 'week' | 'day';
