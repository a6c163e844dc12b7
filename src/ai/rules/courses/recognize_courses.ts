import type { JsonObject } from '../../../base/text/json_object.ts';
import { textForm } from '../../../base/text/stored_values.ts';
import { stripPeriodText, stripWeekText } from '../../../courses/recognition/cell_texts.ts';
import { sentObjects } from '../sent_data.ts';

const surnames =
  '王李张刘陈杨黄赵吴周徐孙马朱胡郭何林高罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆汪范金石廖贾夏韦付傅方白邹孟熊秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严覃武戴莫孔向汤温康施牛樊葛邢齐易乔伍庞颜倪庄聂章鲁岳翟殷詹申欧耿关兰焦俞左柳甘祝包宁尚符舒阮柯纪梅童凌毕季裴霍涂苗曲翁冉骆蓝辛管柴鲍华喻祁蒲房滕屈饶牟艾尤阳穆司卓古吉缪简车连芦麦褚娄窦戚岑景党宫费卜冷晏席卫柏瞿';
const teacher = new RegExp(
  `^(?:(?:欧阳|上官|司马|诸葛|东方|夏侯|皇甫|尉迟|慕容|令狐|司徒|公孙)[一-龥]{1,2}|[${surnames}][一-龥]{1,2})(?:老师|教授|副教授|讲师)?$`,
);
const noTeacher = /^(?:任选|周末|连堂|连上|方向)/;
const room = /\d|[楼座室馆场厅]|阶梯|机房|校区|^教[一二三四五六七八九十]/;
const noRoom = /学分|学时|课时|人|班|级/;
const labels = /(?:任课教师|教师|老师|任课|上课地点|教室|地点|课程名称|课程)\s*[:：]/g;

/** Tells the name, the teacher, the room and remarks apart in the cells of a timetable. The name comes first. */
export function recognizeCourses({ courses }: JsonObject): object {
  return { courses: sentObjects(courses).flatMap(readCourse) };
}

/** Reads the course of a cell. None when all is written in one: nobody can tell where a name ends there. */
function readCourse({ id, source }: JsonObject): object[] {
  const text = stripPeriodText(stripWeekText(textForm(source) ?? '')).replace(labels, ' ');
  const [line = '', ...lines] = text.split(/[\n|;；@]+/).filter(part => part.trim() !== '');
  const [first = '', ...words] = wordsOf(line);
  const known = words.findIndex(word => isTeacher(word) || isRoom(word));
  const inName = known < 0 ? words.length : known;
  const name = [first, ...words.slice(0, inName)].join(' ');
  if (name === '' || /\d{3}/.test(name)) return [];

  const others = [...words.slice(inName), ...lines.flatMap(wordsOf)];
  const teachers = others.filter(isTeacher).map(word => word.replace(/[（()）]|老师$/g, ''));
  const rooms = others.filter(word => !isTeacher(word) && isRoom(word));
  const notes = others.filter(word => !isTeacher(word) && !isRoom(word));
  return [{ id, name, teacher: teachers.join('、'), location: rooms.join(' '), notes: notes.join(' · ') }];
}

function wordsOf(line: string): readonly string[] {
  return line.split(/[\s,，、/／·]+/).filter(word => word !== '');
}

export function isTeacher(word: string): boolean {
  const name = word.replace(/^[（(]|[）)]$/g, '');
  return teacher.test(name) && !noTeacher.test(name);
}

export function isRoom(word: string): boolean {
  return room.test(word) && !noRoom.test(word);
}
