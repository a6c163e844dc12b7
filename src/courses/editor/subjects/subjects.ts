/** The kinds of schools: 小学, 初中, 高中, 大学. */
export type CourseEducationStage = 'primary' | 'middle' | 'high' | 'university';

/** What is taught in each of them, in the order in which it is offered. */
const subjects: Readonly<Record<CourseEducationStage, string>> = {
  primary:
    '语文 数学 英语 道德与法治 科学 信息科技 体育 音乐 美术 劳动 综合实践 心理健康 班会 阅读 晨诵 早读 早餐 午餐 午休 晚餐 眼保健操 课间操 大课间 升旗仪式 课后服务 书法 少先队活动 安全教育',
  middle:
    '语文 数学 英语 道德与法治 历史 地理 物理 化学 生物 信息科技 体育与健康 音乐 美术 劳动 综合实践 心理健康 班会 阅读 早读 早自习 午自习 晚自习 早餐 午餐 午休 晚餐 眼保健操 课间操 大课间 升旗仪式 书法 生涯规划 安全教育 日语 俄语',
  high: '语文 数学 英语 思想政治 历史 地理 物理 化学 生物 信息技术 通用技术 体育与健康 音乐 美术 劳动 综合实践 研究性学习 早读 早自习 午自习 晚自习 早餐 午餐 午休 晚餐 眼保健操 课间操 大课间 升旗仪式 心理健康 班会 生涯规划 安全教育 日语 俄语 德语 法语 西班牙语',
  university:
    '高等数学 大学语文 大学英语 大学物理 大学化学 线性代数 概率论与数理统计 微积分 离散数学 工程数学 程序设计 数据结构 计算机网络 操作系统 数据库原理 计算机组成原理 软件工程 人工智能 机器学习 工程制图 电路原理 模拟电子技术 数字电子技术 经济学原理 管理学原理 会计学 统计学 法学概论 教育学 心理学 马克思主义基本原理 中国近现代史纲要 思想道德与法治 形势与政策 大学体育 大学生心理健康 早餐 午餐 午休 晚餐 早操 晚自习 升旗仪式 社团活动 军事理论 国家安全教育 劳动教育 创新创业 职业生涯规划 艺术鉴赏',
};

const stages: readonly CourseEducationStage[] = ['primary', 'middle', 'high', 'university'];

export function subjectsOfStage(stage: CourseEducationStage): readonly string[] {
  return subjects[stage].split(' ');
}

/** The kind of school where a subject is taught. Many have it: the one that was shown last goes before the others. */
export function stageOfSubject(name: string, lastStage: string): CourseEducationStage {
  const last = stages.find(stage => stage === lastStage) ?? 'university';
  return [last, ...stages].find(stage => subjectsOfStage(stage).includes(name.trim())) ?? last;
}
