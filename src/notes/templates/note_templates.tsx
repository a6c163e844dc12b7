/*
 * Holds the note templates as plain data: what a tile shows of each, and the lines that the new
 * note begins with. `fieldsOfTemplate` turns the name, subtitle, fields and sections into the
 * note's HTML and fills in the day; the key, summary, icon and colour do not enter the note.
 * Whether a note belongs to its day is decided here too, by `{{date}}` in one of the `fields`: the
 * reading and travel templates have none, so their notes get the bare name as title and no day in
 * the calendar.
 */
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import AutoStoriesOutlined from '@mui/icons-material/AutoStoriesOutlined';
import ExploreOutlined from '@mui/icons-material/ExploreOutlined';
import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import MonitorHeartOutlined from '@mui/icons-material/MonitorHeartOutlined';
import RocketLaunchOutlined from '@mui/icons-material/RocketLaunchOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import ShoppingBagOutlined from '@mui/icons-material/ShoppingBagOutlined';
import WbTwilightOutlined from '@mui/icons-material/WbTwilightOutlined';
import WorkOutlineRounded from '@mui/icons-material/WorkOutlineRounded';
import type { Template } from '../../ui_common/quick_start/templates.tsx';
import type { TemplateText } from './template_text.ts';

/**
 * Joins what the tile needs with what the note's text needs, so one object serves both. The texts
 * are set into HTML as they stand, so a `<` or `&` in them would be read as markup. Both
 * placeholders are filled in throughout the body, but `{{date}}` in a section would not tie the
 * note to its day, and neither does `{{weekday}}` alone. The title takes the name unfilled, so a
 * placeholder does not belong there. Each section adds an empty line and its heading before its
 * items: the meeting template makes 3 opening lines, 3 fields and 3 × 4 section lines, 18
 * paragraphs in all.
 */
export interface NoteTemplate extends Template, TemplateText {}

/** The templates that a new note can begin with. */
export const noteTemplates: readonly NoteTemplate[] = [
  {
    key: 'meeting',
    name: '会议记录',
    summary: '议题 · 决议 · 行动',
    icon: GroupsOutlined,
    color: 0xff5c6bc0,
    subtitle: '让讨论有结论，让行动有归属',
    fields: ['日期：{{date}}', '主题：', '参会人：'],
    sections: [
      { heading: '01  议题与背景', items: ['1. 本次要解决的问题：', '2. 需要共同确认的信息：'] },
      { heading: '02  关键结论', items: ['• 已确认：', '• 待确认：'] },
      {
        heading: '03  下一步行动',
        items: ['• 事项：    负责人：    截止：', '• 事项：    负责人：    截止：'],
      },
    ],
  },
  {
    key: 'idea',
    name: '灵感捕捉',
    summary: '想法 · 价值 · 验证',
    icon: AutoAwesomeOutlined,
    color: 0xffffb74d,
    subtitle: '先留下火花，再慢慢打磨',
    fields: ['日期：{{date}}', '一句话想法：'],
    sections: [
      { heading: '01  为什么值得做', items: ['• 它解决了什么问题？', '• 最打动我的亮点：'] },
      { heading: '02  展开想一想', items: ['• 适合谁，在什么场景使用？', '• 可以借鉴的线索：'] },
      { heading: '03  最小的一步', items: ['1. 先验证：', '2. 需要的信息或帮助：'] },
    ],
  },
  {
    key: 'study',
    name: '学习笔记',
    summary: '要点 · 疑问 · 应用',
    icon: SchoolOutlined,
    color: 0xff7e57c2,
    subtitle: '把学到的知识，变成自己的理解',
    fields: ['主题：', '来源：', '日期：{{date}}'],
    sections: [
      { heading: '01  核心要点', items: ['1. ', '2. ', '3. '] },
      { heading: '02  我的理解', items: ['用自己的话解释：', '一个具体的例子：'] },
      { heading: '03  疑问与应用', items: ['• 还没弄明白：', '• 下次可以用在：'] },
    ],
  },
  {
    key: 'diary',
    name: '每日日记',
    summary: '心情 · 小事 · 感恩',
    icon: WbTwilightOutlined,
    color: 0xffff8a65,
    subtitle: '平凡的一天，也有值得留下的片刻',
    fields: ['日期：{{date}}  {{weekday}}', '今天的心情：'],
    sections: [
      { heading: '01  今天的小事', items: ['1. ', '2. ', '3. '] },
      { heading: '02  值得感谢', items: ['• 一个人或一件事：', '• 想对自己说：'] },
      { heading: '03  留给明天', items: ['明天想做的一件小事：'] },
    ],
  },
  {
    key: 'shopping',
    name: '购物清单',
    summary: '分类 · 数量 · 预算',
    icon: ShoppingBagOutlined,
    color: 0xffec407a,
    subtitle: '出门前想清楚，采购时更从容',
    fields: ['采购日期：{{date}}', '地点 / 预算：'],
    sections: [
      {
        heading: '01  食品与饮品',
        items: ['□ 蔬菜水果    数量：', '□ 主食 / 肉蛋奶    数量：', '□ 饮品 / 零食    数量：'],
      },
      { heading: '02  日用与其他', items: ['□ 日用品    数量：', '□ 其他    数量：'] },
      { heading: '03  采购备注', items: ['品牌、规格或需要比较的价格：'] },
    ],
  },
  {
    key: 'reading',
    name: '读书笔记',
    summary: '书摘 · 感悟 · 收获',
    icon: AutoStoriesOutlined,
    color: 0xff8d6e63,
    subtitle: '记下触动，也记下自己的回应',
    fields: ['书名：', '作者：', '章节 / 页码：'],
    sections: [
      { heading: '01  想留下的书摘', items: ['摘录：', '出处：'] },
      { heading: '02  读到这里想到', items: ['• 最有共鸣的观点：', '• 赞同或不同意的理由：'] },
      { heading: '03  带走一个收获', items: ['可以尝试的改变：', '推荐程度：    理由：'] },
    ],
  },
  {
    key: 'travel',
    name: '旅行规划',
    summary: '行程 · 住宿 · 行李',
    icon: ExploreOutlined,
    color: 0xff26a69a,
    subtitle: '把安排记在这里，把心情留给旅途',
    fields: ['目的地：', '出发 / 返程：', '同行人：'],
    sections: [
      { heading: '01  行程安排', items: ['Day 1 · ', 'Day 2 · ', 'Day 3 · '] },
      { heading: '02  交通与住宿', items: ['• 车次 / 航班：', '• 住宿 / 地址：', '• 预算 / 预订信息：'] },
      { heading: '03  出发前检查', items: ['□ 证件与预订凭证', '□ 充电器与常用药品', '□ 其他必带物品：'] },
    ],
  },
  {
    key: 'project',
    name: '项目追踪',
    summary: '目标 · 进展 · 风险',
    icon: RocketLaunchOutlined,
    color: 0xff78909c,
    subtitle: '看清目标，也看清下一步',
    fields: ['项目：', '负责人：', '更新日期：{{date}}'],
    sections: [
      { heading: '01  目标与完成标准', items: ['目标：', '什么情况下算完成：'] },
      { heading: '02  当前进展', items: ['• 已完成：', '• 进行中：', '• 下一个里程碑 / 日期：'] },
      { heading: '03  风险与跟进', items: ['• 风险 / 阻塞：', '• 需要谁协助：', '• 下一步 / 截止日期：'] },
    ],
  },
  {
    key: 'work_log',
    name: '工作日志',
    summary: '完成 · 复盘 · 跟进',
    icon: WorkOutlineRounded,
    color: 0xff42a5f5,
    subtitle: '留下一天的进展，为明天腾出思路',
    fields: ['日期：{{date}}  {{weekday}}'],
    sections: [
      { heading: '01  今天完成', items: ['1. ', '2. ', '3. '] },
      { heading: '02  收获与难点', items: ['• 做得不错：', '• 遇到的问题 / 解决思路：'] },
      { heading: '03  明日跟进', items: ['1. 最重要的一件事：', '2. 需要沟通或确认：'] },
    ],
  },
  {
    key: 'health',
    name: '健康日志',
    summary: '饮食 · 运动 · 睡眠',
    icon: MonitorHeartOutlined,
    color: 0xffef5350,
    subtitle: '温柔地观察自己，积累一点好习惯',
    fields: ['日期：{{date}}', '今日状态：'],
    sections: [
      { heading: '01  饮食与饮水', items: ['早餐：', '午餐：', '晚餐：', '饮水：'] },
      { heading: '02  活动与休息', items: ['运动 / 时长：', '就寝 / 起床：', '睡眠感受：'] },
      { heading: '03  给自己的照顾', items: ['身体和情绪的变化：', '明天想坚持的小习惯：'] },
    ],
  },
];
