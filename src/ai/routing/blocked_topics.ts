import { normalizeForMatching } from './text_tests.ts';

const refusal =
  '抱歉，我只能协助Corvel日历相关事项，如日程、待办、提醒、时间/日期计算、天气、黄历、追踪记录、便签、软件功能使用和时间管理建议。政治、色情、赌博等敏感或无关话题不提供回复。';

const blocked = new RegExp(
  [
    '选举|示威|党派|国家领导人|总书记|国家主席',
    '色情|成人网站|成人视频|a片|裸聊|约炮|porn|nsfw',
    '赌博|博彩|下注|赌球|六合彩|百家乐|casino|betting|gambling',
    '毒品|吸毒|炸弹|枪支|诈骗|洗钱',
    '毛泽东|周恩来|邓小平|江泽民|胡锦涛|温家宝|习近平|李克强',
    '特朗普|拜登|奥巴马|普京|泽连斯基|马克龙|金正恩|默克尔',
  ].join('|'),
);

/** Words in which a blocked one stands by chance: 以下注意事项, A片区, 展示威力, 洗钱包. */
const harmless = /下注(?=[意册销明释解入])|a片(?=[区段])|展示威|示威(?=力)|洗钱(?=包)/g;

export function isBlockedTopic(text: string): boolean {
  return blocked.test(normalizeForMatching(text).replace(harmless, ' '));
}

/** What to answer to a text about something that the assistant keeps away from. Null for all others. */
export function outOfScopeReply(text: string): string | null {
  return isBlockedTopic(text) ? refusal : null;
}
