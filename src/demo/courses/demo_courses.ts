/*
 * Turns a compact table of school lessons into courses for one demo class. Each row becomes a
 * course, and each entry in its last column a meeting of one period that takes place every week.
 * Both terms use the same table; the class passed in supplies the timetable, the beginning of the
 * ids and the usual room, which keeps their courses apart.
 */
import { Course, CourseMeeting } from '../../courses/data/course.ts';
import { buildWeekMask } from '../../courses/data/week_mask.ts';

/**
 * Also the limit up to which demo_timetables.ts counts the weeks of the autumn term, so the
 * lessons and that count cover the same span.
 */
export const demoWeeks = 20;

type CourseRow = readonly [
  key: string,
  name: string,
  teacher: string,
  location: string,
  colorArgb: string,
  /** When the lessons are: "3/8" is on Wednesday in the eighth period. */
  meetings: string,
];

/**
 * Periods are counted with the long break as number 3, so 4 is the third lesson of the morning.
 * The order of the meetings in a row matters: their position goes into their uuid and picks the
 * room from otherRooms.
 */
const rows: readonly CourseRow[] = [
  ['chinese', '语文', '林若溪', '', 'FFB45F5F', '1/1 2/2 3/4 3/8 4/1 5/2'],
  ['math', '数学', '周明远', '', 'FF5F6FAE', '1/2 2/1 3/2 4/4 5/1'],
  ['english', '英语', '沈佳宁', '', 'FF4F8A83', '1/4 2/5 3/1 4/2 5/4'],
  ['physics', '物理', '高志航', '', 'FF7567A1', '1/5 3/5 4/6'],
  ['history', '历史', '许文博', '', 'FF9B6A55', '1/6 5/6'],
  ['pe', '体育与健康', '韩劲松', '学校田径场', 'FF4F8191', '1/7 3/6 5/7'],
  ['class_meeting', '班会', '林若溪', '', 'FF6F7985', '1/8'],
  ['biology', '生物', '叶青禾', '', 'FF4F8064', '2/4 4/8'],
  ['geography', '地理', '罗一川', '', 'FF6F8560', '2/6 4/5'],
  ['civics', '道德与法治', '唐雅雯', '', 'FFB1845A', '2/7 5/5'],
  ['information_technology', '信息科技', '程亦凡', '科创楼 401 · 计算机教室 2', 'FF56788E', '2/8'],
  ['art', '美术', '苏晚晴', '艺术楼 305 · 美术教室', 'FFAA6F7A', '3/7'],
  ['music', '音乐', '江语笙', '艺术楼 201 · 音乐教室', 'FF8A6C91', '4/7'],
  ['labor', '劳动与综合实践', '石建国', '综合实践中心 102', 'FF81745F', '5/8'],
  ['break_exercise', '课间操', '韩劲松', '学校田径场', 'FF4F8191', '1/3 2/3 3/3 4/3 5/3'],
  ['chinese_self_study', '语文自习', '林若溪', '', 'FFB45F5F', '1/9 3/10'],
  ['math_self_study', '数学自习', '周明远', '', 'FF5F6FAE', '1/10 3/9 4/10'],
  ['english_self_study', '英语自习', '沈佳宁', '', 'FF4F8A83', '2/9 4/9'],
  ['physics_self_study', '物理自习', '高志航', '', 'FF7567A1', '2/10'],
];

/** The rooms of single lessons, by the key of the course and the number of the lesson in the week. */
const otherRooms: Readonly<Record<string, string>> = {
  chinese_4: '图书馆 2F 阅读教室',
  physics_2: '实验楼 202 · 物理实验室 1',
  pe_1: '学校田径场',
  pe_2: '体育馆一层',
  pe_3: '学校田径场',
  biology_2: '科学楼 304 · 生物实验室',
};

export interface DemoClass {
  readonly timetableUuid: string;
  /** The beginning of the ids of its courses. */
  readonly prefix: string;
  /** The room for lessons that need no special one. */
  readonly classroom: string;
}

export function demoCourses({ timetableUuid, prefix, classroom }: DemoClass): readonly Course[] {
  // An empty location in the table falls back to the classroom of the class.
  return rows.map(
    ([key, name, teacher, location, colorArgb, meetings]) =>
      new Course({
        uuid: `${prefix}${key}`,
        ...{ timetableUuid, name, teacher, colorArgb },
        defaultLocation: location || classroom,
        remindersMinutesBefore: [10],
        meetings: meetings.split(' ').map((meeting, at) => {
          // For Chinese, the fourth entry "3/8" gives weekday 3 and period 8, the uuid ending
          // "chinese_meeting_4" and, through the key "chinese_4", the library as its room.
          const [weekday, period] = meeting.split('/').map(Number);
          return new CourseMeeting({
            uuid: `${prefix}${key}_meeting_${at + 1}`,
            ...{ weekday, startPeriod: period, endPeriod: period },
            weekMask: buildWeekMask(demoWeeks, 'every'),
            location: otherRooms[`${key}_${at + 1}`],
          });
        }),
      }),
  );
}
