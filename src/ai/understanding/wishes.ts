import type { DateTime } from '../../base/time/date_time.ts';
import { usualForms } from '../../calendar_core/typed_dates/plain_text.ts';
import { someAmount, someMoment } from '../../calendar_core/typed_dates/units_of_time.ts';
import { itsBeginning } from '../words/commands.ts';
import { corrected } from '../words/meant_text.ts';
import { endOfPlace, placeLabel } from '../words/places.ts';
import { politeEnd, politeWords } from '../words/polite.ts';
import { readSaidDates } from '../words/said_dates.ts';
import { readReminders, withoutReminders } from '../words/said_reminders.ts';
import { withoutSpans } from '../words/without_spans.ts';

/** What one part of a sentence wants to become of an item. */
export interface Wish {
  readonly kind:
    | 'move'
    | 'shift'
    | 'length'
    | 'end'
    | 'place'
    | 'text'
    /** Something that is said of the item. Nobody has asked to write it down: 合同讨论要带公章. */
    | 'remark'
    | 'title'
    | 'priority'
    | 'remind'
    | 'done'
    | 'undone'
    | 'delete'
    /** Nothing is to change: 明天照常. */
    | 'keep'
    /** The item is to change, but not how: 看牙提前吧. */
    | 'unsaid';
  /** The words that say which item is meant. Empty for what was just spoken of. */
  readonly about: string;
  /** The words that say what the item is to be. */
  readonly value: string;
  /** The verb of the change: 推迟到 of 推迟到下周三. */
  readonly verb?: string | undefined;
}

const before = new RegExp(
  String.raw`^(?:${politeWords}|[嗯哦噢诶]+|别忘了|记得|到时候?|对了|等等|等一下|那么?(?=[就把将给也]|[^个条场边天些次顿里儿]{2})|就(?=把|改|换|是)|接着|同时|我想(?=把)|我要(?=把)|[,，\s])+`,
);
const after = new RegExp(
  `(?:${politeEnd}|可以[吗不]|行[吗不]|[好行]不[好行]|好吗|(?<=[点半分号天日周一二三四五六末午晚上下店厅室])好了|就行了?|就好|(?<=[改删动备调换].*)一下|[.?？])+$`,
);
const correcting =
  /^(?:算了|不对|不是(?!说)|哎?呀?(?:我|你)?(?:刚[才刚])?(?:说|记|写|搞|弄|看|听|取消|删|改|加)?错了|(?:我)?(?:的)?意思是|应该是)[,，\s]*(?:应该)?/;

/** Words for who says so, or since when: 王总说改到一点, 现在挪到二楼了. */
const reported =
  /^(?:.{1,4}(?:说|让|要求|通知)(?:是|要)?|现在|目前|已经)(?=要?再?(?:改|换|推|提前|挪|延|取消|搬|晚|早))|^.{1,4}(?:说|让|叫|要求|通知|希望)我?(?=把)|^.{1,4}(?:说|通知)(?=[^说明]{2,8}(?:改|推[迟后到]|提前|取消|挪))|^.{1,6}说(?=(?:(?:[上中下]午|[早晚]上)?[\d一二两三四五六七八九十]{1,3}点半?|[^,，]{2,9}(?:有空|方便|可以|有时间))$)/;

/** A reason between the name and the change: 周会因为出差取消. */
const reason = /因为?[^,，]{1,6}?(?=取消|改|推|挪|延|提前|不[去来上开])/;

/** Questions that ask for a change: 看牙能改到周六吗, 看牙能不能提前一天提醒我. 酒店能取消吗 only wants to know. */
const asking =
  /(?<!不)(?:能不能|可不可以|能否|(?:能|可以)(?=.*吗$))(?:[帮给]我)?(?=把|往[前后]|[改换挪调推延删]|[早晚](?!上)|提[前醒]|[叫喊]我|取消(?!吗))(.+?)吗?$/;

export interface Clause {
  readonly text: string;
  /** Whether it takes the place of what was said before: 不对，十点半. */
  readonly isCorrection: boolean;
  /** The words for who says so. They may name the item: 供应商说晚到半小时. */
  readonly reporter: string;
}

/** Reads a part of a sentence without polite words. */
export function readClause(typed: string): Clause {
  const said = corrected(usualForms(typed.trim()));
  const polite = said.replace(after, '').replace(before, '');
  const reporter = reported.exec(polite)?.[0] ?? '';
  const text = polite
    .slice(reporter.length)
    .replace(reason, '')
    .replace(notButSo, '改到')
    .replace(asking, '$1')
    .replace(/今年的?(?=生日)/, '')
    // 设成 changes something as well: 把周会设成每周.
    .replace(/^(把.+)设[置定]?(?=[成为](?!已?完成))/, '$1改');
  const rest = text.replace(correcting, '');
  return { text: rest.replace(before, ''), isCorrection: rest !== text, reporter };
}

const dayOrTime = `(?=${someMoment})`;
/** An amount and a time at once: 推迟半小时到4点. */
export const saysTwoThings = new RegExp(`(?:推迟|延后|提前)${someAmount}[到至]${dayOrTime}`);
/** A time and the right one: 看牙不是三点是四点. */
const notButSo = new RegExp(`不是${dayOrTime}[^,，]{2,8}?(?:而)?是${dayOrTime}`);
const isThen = new RegExp(`^(?<about>.{2,}?)(?:应该)?是${dayOrTime}(?<value>.+)$`);

const value = '(?<value>.+)';
const moving = `(?:改(?:签|期|约|一下)?|更改|变更?|换|挪|移|调整?|推迟?|延[后迟期]?|顺延|提[前早]|搬|放(?=.${dayOrTime})|安排|排|约|定|订)`;
const shifting =
  '(?:提[前早]|往前[推挪移调提]?|前移|早到?|推[迟后]?|延[后期迟误]?|顺延|往后(?:顺延|[推挪移延调拖])?|晚到?|拖后?)[了个开点]?';
const ending =
  '(?:(?:删掉?除?|取消掉?|撤掉|划掉|去掉|清[掉空除]|作废|(?<=课.*)请假|[去来参加]+不了|不用?[去来上开做])了?|(?:不要|不用|黄|泡汤|没戏|吹|停|算)了|停掉|停播|停一[次周回])(?:一[次天回周场])?';

/**
 * How people say each wish; … stands for the words that name the item. The first that fits counts, so those that one
 * word gives away come first.
 */
const patterns = (
  [
    [
      'keep',
      '…(?:照[常旧样]|正常(?:进行)?|不变|不动|别[删动改]|不用[改动]|保持原样|(?<=^(?:还是|就|在)?)同(?:一个?|样的?)时间)[^,，]{0,2}',
    ],
    ['keep', '(?:先?(?:不要|别)|不[用必])(?:再|给我)?(?:把|取消|[删改动推挪])…'],
    ['keep', '…不(?:取消|删除?|改|动|推迟?|挪)了'],
    ['keep', '还?没有?'],
    ['undone', '取消(?:完成|标记|勾选)…'],
    ['undone', '…(?:其实)?还?没有?(?:[做弄写办搞]|完成)[完好]?'],
    [
      'priority',
      '…(?:的?优先级)?(?:[设标改调提][为成到高置]*|优先级)(?<value>[高中低]优先级|[最很]?[高中低](?:一?[点些])?|重要|紧急|无优先级)',
    ],
    ['priority', '(?:取消|去掉)?…的?(?<value>优先级(?:取消|去掉)?)'],
    [
      'text',
      `(?!.*(?:(?:备注|描述|说明).{0,3}(?:什么|啥)|呢$))给?…(?:那天|的)?(?:加上?个?|写个?|改)?(?:备注|描述|说明(?![会书文]))(?:一?下|里?[写加]上?|上|是|为)?[,，:：\\s]*${value}`,
    ],
    ['title', `…的?(?:标题|名字|名称)[改换写设]?[成为到叫]${value}`],
    ['title', `…(?:重命名|改名|改叫|改个?名字?)[成为叫]?${value}`],
    ['place', `…的?(?<where>${placeLabel})[也都就]?[改换变挪移定]?(?:到了?|成了?|[为在是:：])${value}`],
    // The new place, without a verb for the change: 地点新家, 地点写腾讯会议.
    [
      'place',
      '…的?地[点址][就也都]?(?:[写填设标选加]上?个?)?(?<value>[^呢吗嘛哪啥什怎多几改换变了对有没不]{2,})',
    ],
    // An amount and a time at once, as in 推迟半小时到4点, do not fit.
    [
      'shift',
      `(?!.*(?<![早晚])[到至])…(?<value>${shifting}${someAmount})(?:左右|开始|举行|进行|再[一-龥]{1,2}|出发|[开去上做接来到走])?`,
    ],
    [
      'length',
      `…(?<value>(?:(?:延长|加长|缩短|减少)[到成为了]?|(?:大概|大约|差不多|预计|只要?|就|总共|一共)*[开留要])${someAmount})`,
    ],
    // These are about what was just spoken of: 打一个小时, 播到十点半.
    ['length', `(?:大概|大约|就)?[打聊谈讲玩练学坐吃](?<value>${someAmount})`],
    // The end is moved: 收工提前到五点.
    ['end', `…的?(?:收工|结束|散会|散场|下课)(?:的?时间)?(?:提[前早]|推迟|延[后长迟]|[改挪晚早])*到${value}`],
    ['end', `(?:大概|要)?[播开聊打玩讲忙吃跑练学]到${value}`],
    ['place', '…[改换][成到为]?(?<value>线[上下])(?:开|进行|举行)?了?'],
    ['move', `(?<about>.*)(?<verb>${moving}(?:回?[到成]|[为在至去回]))了?${value}`],
    ['move', `(?<about>.*)(?<verb>[改换挪调])了?${dayOrTime}${value}`],
    // When nobody of that name is known, it is a new birthday.
    ['move', '(?<about>.{1,8}生日)(?:应该)?是(?<value>(?:农历|阴历)?.{1,3}月.{1,3}?[日号]?)'],
    ['move', `…(?:还是|依旧|仍然)[是按在]?${value}`],
    ['place', '…(?:以后|还是|[改都就换])+在(?<value>.+?)(?:[上开见吃办]|集合|进行|举行|碰头?)?'],
    ['place', `就?在(?<value>[^哪啥谁什]{0,12}${endOfPlace})`],
    ['unsaid', '…(?:的时间)?(?:对调|互换|调换|交换)(?:时间)?'],
    [
      'unsaid',
      '…[要想得]?(?:提前|推迟|延期|改期|改时间|换个?时间|换一?下时间|改个?时间|改天|调整|往[前后][挪推移调延]{1,2}|(?<verb>[挪推调改换])一?\\k<verb>|[挪移]走|[早晚]一?点儿?|改)',
    ],
    ['delete', `…(?:都|全部?|统统)*${ending}`],
    ['delete', '(?:删掉?除?|取消|去掉|清[空掉除]|撤掉|划掉|不要)(?!了$)(?<about>.+)'],
    ['delete', '…(?:不想?|没法|不能)(?![好对行错太少早]|要紧|[到着通]了)(?<value>[^了,，]{1,5})了'],
    // Something is left out on a day: 下周三不直播.
    ['delete', '(?<about>.+[天日周末一二三四五六号晚午])不(?<value>[^了吗嘛么呢]{1,4})'],
  ] as const
).map(([kind, says]) => ({ kind, says: new RegExp(`^${says.replace('…', '(?<about>.*?)')}$`) }));
/** Words beside the name of an item that are no part of it. In 改约到, 改 belongs to the verb. */
const besideAbout = /^[把将]|(?:[改换挪先就都也再又各]|全部|以后|还是|暂时|整体)+$/g;

/** Ways to say that something is done: 菜买完了, 报价单发过去了, 完成周报. They count only where there is a todo of that name. */
const done: readonly RegExp[] = [
  /^(?:已经?|都|也|刚)*(?:完成了?|搞定了?|做完了?|办好了?)(?<about>.{2,})$/,
  /^(?:把|将)?(?<about>.*?)(?:标[记为成]*|打?勾选?|设[为成])(?:完成|掉|上)?了?$/,
  /^(?<about>.+?)(?:已经|已|都|也|终于|刚)?(?:全部)?(?:完成|搞定|处理[完好]?|[弄做办搞][完好]?|办妥)了?$/,
];
/** What was done, said by its own verb: 快递取了. */
const deed = /^(?<about>.+?)(?:完|好|过|掉|过去|出去|到|[回下]来|上去?|上|干净)?了$/;
const notYet = /[没不别未]|[还给借]我|快(?![递餐手件])|要(?:到|开始)|该|前(?:把|要)/;

/** Reads what a part of a sentence wants. Null when it wants nothing to become of an item. */
export function readWish({ text, isCorrection }: Clause, now: DateTime): Wish | null {
  // A correction may give the right time: 记错了，吃饭是周六.
  const { about: meant, value: day } = (isCorrection && isThen.exec(text)?.groups) || {};
  if (meant && day) return { kind: 'move', about: meant, value: day };
  const reminder = readReminderWish(text, now);
  // Polite questions such as 好吗 were removed before.
  if (/是不是|是否|[吗么]$/.test(text)) return null;
  // This is about the reminder and moves nothing: 提前几小时提醒.
  if (reminder || asksToRing.test(text)) return reminder;
  for (const { kind, says } of patterns) {
    if (!says.test(text)) continue;
    const { value = '', where = '', verb, ...said } = says.exec(text)?.groups ?? {};
    const about = said.about?.replace(besideAbout, '') ?? '';
    // What is not done any more belongs to the name: 今晚不播了.
    if (kind === 'delete') return { kind, about: about + value, value };
    // A mere letter or number needs the word before it: 会议室改成B.
    const isCode = /^(?:会议室|教室)$/.test(where) && /^[a-z\d]{1,4}$/i.test(value);
    return { kind, about, value: isCode ? where + value : value, verb };
  }
  const { about = '', value = '' } = toKnow.exec(text)?.groups ?? needed.exec(text)?.groups ?? {};
  if (value) return { kind: 'remark', about, value };
  return readDue(text, now) ?? readDone(text);
}

/** Reads a name with a day and then a verb, such as 快递明天退: it speaks of something known. 明天退快递 need not. */
export function readTopic(text: string, now: DateTime): Wish | null {
  const [value, about, after] = aroundDates(text, now);
  const verb = after.replace(/^[去再就要]/, '');
  return value && /^[一-龥]{1,2}$/.test(verb) ? { kind: 'move', about: about + verb, value } : null;
}

/**
 * Splits a text at its date: all words from the first to the last that belong to it, the other words before their end,
 * and those behind.
 */
function aroundDates(text: string, now: DateTime): readonly [string, string, string] {
  const { spans } = readSaidDates(text, now);
  const [from = 0, end = 0] = [spans[0]?.start, spans.at(-1)?.end];
  return [text.slice(from, end), withoutSpans(text.slice(0, end), spans), text.slice(end)];
}

const toKnow =
  /^(?:忘了说)?[,，]?(?<about>.+?)(?:要|得|需要|记得|别忘了?)(?<value>(?:带|穿|空腹|准备|拿).*[^吗么呢])$/;
/** Something that is needed for what was just spoken of: 要带身份证. */
const needed = /^(?:还?要|得|需要)(?<value>(?:带|穿|空腹).*[^吗么呢])$/;

/** Reads a text that says that something is done: 菜买完了. */
export function readDone(text: string): Wish | null {
  if (notYet.test(text)) return null;
  // What was paid is no part of the name: 房租交了2800.
  const said = text.replace(/(?<=[交付还充缴]了)\d+(?:元|块钱?)?$/, '');
  for (const pattern of [...done, deed]) {
    const about = pattern.exec(said)?.groups?.about?.replace(/(?:已经|已|都|也|终于|刚)$/, '');
    const name = about?.replace(/已经?|也|都/, '');
    if (name) return { kind: 'done', about: name, value: pattern === deed ? '' : '完成' };
  }
  return null;
}

const asksToRing = /提醒|闹钟|[叫喊]我|通知我|^再[加来]一?个提前.+的$/;

const onlyRing = /^(?:到时候?|记得|也|就)*(?:提醒|[叫喊])我?(?:一下|一声)?$/;

function readReminderWish(text: string, now: DateTime): Wish | null {
  if (onlyRing.test(text)) return { kind: 'remind', about: '', value: '准时提醒' };
  if (!asksToRing.test(text) || !readReminders(text, { start: now, allDay: false })) return null;
  const about = withoutReminders(/提醒|闹钟|我/.test(text) ? text : `${text}提醒`)
    .replace(/^再[加来]一?个/, '')
    .replace(
      /的?(?:提醒|闹钟)(?:的?时间)?[改换调设][成到为]?$|[改换调设][成到为](?:提醒|通知|[叫喊])我?$/,
      '',
    )
    .replace(
      /(?:再?(?:给|把))?(.*?)(?:再|也|都|就)?[加设定来]?(?:上|置|了)?一?个?(?:的)?(?:提醒|闹钟|通知|叫|喊)?(?:我|一下)?$/,
      '$1',
    )
    .replace(/(?:取消|关掉?|删掉?|去掉|不要|不用)$|^(?:取消|关掉?|删掉?|去掉|不要|不用)/, '')
    .replace(/的$/, '');
  return { kind: 'remind', about, value: text };
}

const dueWords =
  /(?:之前|以前|前)?(?:再|得|要|必须|一定要?)+[^,，]{0,3}?(?:完|好|掉)?$|(?:之前|以前|前)[^,，]{0,2}(?:完|好|掉)$/;

/** Reads when something is due: 房租12号再交, 买猫粮周六之前得弄完. */
function readDue(text: string, now: DateTime): Wish | null {
  const [value, about, after] = aroundDates(text, now);
  if (!value || !dueWords.test(after) || text.startsWith(value)) return null;
  const verb = after.replace(/^(?:之前|以前|前)|再|得|要|必须|一定|弄|做|搞|完|好|掉/g, '');
  return { kind: 'move', about: about + verb, value };
}

const besideBareTime = new RegExp(
  `^(?:就|是|那|改|,|，|[之以]?前|吧|的|才|(?:${itsBeginning}|有空|方便|可以|有时间)$)*$`,
);

/** Reads a text that only says when, for what was just spoken of: 十点半, 就周六, 两点开始. */
export function readBareTime(text: string, now: DateTime): string | null {
  const { start, spans, fields } = readSaidDates(text, now);
  const rest = withoutSpans(text, spans);
  // 周四开始 does not move a series of Wednesdays.
  if (!start || !besideBareTime.test(rest) || (rest === '开始' && !fields.has('time'))) return null;
  return text.replace(new RegExp(`^(?:就|是|那|改)+|(?:${itsBeginning})$`, 'g'), '');
}
