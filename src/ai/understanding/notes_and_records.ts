import type { Services } from '../../app_state/services.ts';
import type { IntentRecord } from '../conversation/action_request.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { subjectsOf } from '../conversation/conversation_memory.ts';
import { isPrivateSubject, notesForAi } from '../conversation/private_items.ts';
import { findLocalData } from '../records/local_data.ts';

interface Place {
  readonly services: Services;
  readonly chat: AiChatSession;
}

const asks = /[?？吗呢]$|发给?我|给我看|什么|啥|哪|多少|几|有没有/;
const changes = /加[上入个一]|再加|添|补[上充]|去掉|删|划掉|换成|改成|不要了|置顶|星标/;
const number = /\d+(?:\.\d+)?(?:\/\d+)?(?:[a-z%]+|[公千]?[里克斤米]|[元块杯步个次页组升]|毫升|分钟|小时)?/i;
const shortest = 2;
const isOver = /不要了|不用|不买了|划掉|删|去掉|(?:买|读|看|做|办|写)[好完到过]?了|搞定/;

/** What is said of a note or a tracker that is named or was just spoken of, with what was left out. */
export function readNoteOrRecord(text: string, place: Place): IntentRecord | null {
  const named = notesForAi(place.services)
    .map(({ title }) => title.trim())
    .filter(title => title.length >= shortest && text.includes(title) && title !== text)
    .toSorted((a, b) => b.length - a.length)[0];
  if (named && changes.test(text.replace(named, ''))) return intent('manage_note', withNoteWord(text, named));
  if (named && asks.test(text) && text.replace(named, '').replace(besideNote, '') === '')
    return intent('query_note', withNoteWord(text, named));
  const [, whose = ''] = contact.exec(text) ?? [];
  if (whose && notesForAi(place.services).some(({ plainText }) => plainText.includes(whose)))
    return intent('query_note', text);
  return aboutLastNote(text, place) ?? aboutLastRecord(text, place);
}

/** 购物清单里有啥, 存折在哪里 */
const besideNote =
  /发给?我|给我看看?|里面?|都|上面?|写了?|记了?|还?有|什么|啥|哪[里儿些个]?|放|在|是|的|呢|了|吗|看看|东西|[?？\s]/g;
/** 王老师的电话 */
const contact =
  /^([^的,，]{2,8}?)的?(?:电话|手机号?|号码|密码|地址|账号|微信号?|车牌号?)(?:是?多少|是?什么|呢|发我|给我)*[?？]?$/;

function intent(action: string, originText: string): IntentRecord {
  return { action, originText, needData: true, fields: {} };
}

/** 购物清单加上面包 is said of the text, also where the title could be that of something else. */
function withNoteWord(text: string, title: string): string {
  return /便签|备忘|笔记/.test(text) ? text : text.replace(title, `${title}便签`);
}

/** 鸡蛋不要了, 现在挪到床头柜了 */
function aboutLastNote(text: string, { services, chat }: Place): IntentRecord | null {
  const [newest] = chat.memory.contextEntities;
  const card = chat.messages.findLast(({ isUser, content }) => !isUser && content.kind !== 'text')?.content;
  const proposed = card?.kind === 'localDataPlan' ? card.plan.entries.map(({ before }) => before.id) : [];
  const [subject, ...others] =
    proposed.length > 0 ? proposed.map(id => ({ type: 'note', id })) : newest ? subjectsOf(newest) : [];
  if (subject?.type !== 'note' || others.length > 0 || isPrivateSubject(services, subject)) return null;
  const [note] = notesForAi(services).filter(({ id }) => id === subject.id);
  if (!note || asks.test(text)) return null;
  const title = note.title.trim().slice(0, 20);
  const lines = note.plainText.split(/[\n、,，;；]/).map(line => line.trim());
  const gone = lines.find(line => line.length >= shortest && text.includes(line));
  if (gone && isOver.test(text)) return intent('manage_note', `把${title}便签里的${gone}删掉`);
  const [, more = ''] = /^(?:再|还要|还有|也)?(?:加[上个]?|添上?|补上?)(.+)$/.exec(text) ?? [];
  if (more) return intent('manage_note', `${title}便签加上${more}`);
  // 改成corvel2028, 他电话换成13911112222了
  const [, next = ''] = /^.{0,6}[改换]成了?([a-z\d]{4,})了?$/i.exec(text) ?? [];
  const codes = note.plainText.match(/[a-z\d]{4,}/gi) ?? [];
  if (next && codes.length === 1) return intent('manage_note', `把${title}便签里的${codes[0]}改成${next}`);
  const isNews = /^(?:现在|已经)?(?:改|换|挪|搬|移|放)[到成在]/.test(text);
  return isNews ? intent('manage_note', `${title}便签加上${text.replace(/[,，]?改一?下$/, '')}`) : null;
}

/** 比上次轻了多少, 什么时候称的, 不对是6公里 */
function aboutLastRecord(text: string, { services, chat }: Place): IntentRecord | null {
  const card = chat.messages.findLast(({ content }) => content.kind === 'recordListImport');
  const proposed = card?.content.kind === 'recordListImport' ? card.content : null;
  const [newest] = chat.memory.contextEntities;
  const [subject] = newest ? subjectsOf(newest) : [];
  const isRecord = subject?.type === 'record' && !isPrivateSubject(services, subject);
  const stored = isRecord ? findLocalData(services, 'record', subject.id) : null;
  const name = (stored && 'name' in stored ? stored.name : undefined) ?? proposed?.records[0]?.name;
  if (!name || text.includes(name)) return null;
  const [amount] = number.exec(text) ?? [];
  if (amount && /也记|补记|补上|也加上|记下来?|记上|记录?一下|^再[加喝跑记]/.test(text)) {
    const [day = ''] = /昨[天晚]|前天|今[天早晚]|早上|上周.|周./.exec(text) ?? [];
    return intent('create_record', `${day}${name}${amount}`);
  }
  const isCorrection = /^(?:不对|错了|说错了|不是)?[,，]?(?:应该)?是?/.exec(text)?.[0];
  if (
    card &&
    proposed &&
    !proposed.isDone &&
    amount &&
    isCorrection &&
    text.replace(isCorrection, '') === amount
  ) {
    // What was wrong must not be stored, too.
    chat.removeMessage(card.id);
    return intent('create_record', `${name}${amount}`);
  }
  if (/比(?:上次|昨天|之前)/.test(text)) return intent('query_record', name + text);
  const isShort = /^(?:是|在)?(?:什么时候|哪天|几号|几点|多少).{0,4}$/.test(text);
  return isRecord && isShort ? intent('query_record', `上次${name}是${text}`) : null;
}
