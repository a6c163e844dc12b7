import { createTestDevice } from '../../host/testing/test_device.ts';
import { currentChatSession } from '../../src/ai/conversation/current_session.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import { proposalsOf, textOf } from '../conversations/answers.ts';
import type { Fields } from '../conversations/conversation.ts';
import { layItems } from '../conversations/lay_items.ts';
import { changesBetween, stored } from '../conversations/stored_data.ts';
import type { Breach, Law, WordLists } from './law.ts';
import { momentAt } from './readings.ts';

/** Rules for what the whole app makes of what is said to the assistant, without a language model. */
export function lawsOfApp({ words, deeds, expenses }: WordLists): readonly Law[] {
  const errands = deeds.filter(deed => errand.test(deed));
  return [
    ...['@花了50', '昨天@花了50元', '记账@花了50', '记账：@50元', '支出 @50元'].map(say =>
      inApp(`money spent, ${say}`, expenses, [{ say, want: spent }]),
    ),
    ...['记一下：@', '记笔记 @', '记便签：@'].map(say =>
      inApp(`notes, ${say}`, deeds, [{ say, want: noted }]),
    ),
    inApp('a word alone changes nothing', words, [{ say: '@', want: () => /^(?!changed)/ }]),
    ...['把@改到周五', '删掉@', '@完成了'].map(say =>
      inApp(`the one that is meant, ${say}`, deeds, [{ say, want: onlyThis }], todo),
    ),
    ...['OV了', 'V完O了'].map(say =>
      inApp(`the one that is meant, ${say}`, errands, [{ say, want: onlyThis }], todo),
    ),
    ...['@做了吗', '今天@了吗', 'OV了吗'].flatMap(say => {
      const turns = [
        { say: '@完成了', want: onlyThis },
        { say, want: () => /已经?完成|做完了/ },
      ];
      return [
        inApp(`a todo is known as done, ${say}`, errands, turns, todo),
        inApp(`a daily todo is known as done, ${say}`, errands, turns, dailyTodo),
      ];
    }),
  ];
}

/** Matches 交房租, but not 给女儿扎头发: the verb may stand behind its object. */
const errand = /^[交还买取寄洗倒喂浇剪修换订拿充收擦写领办]..{1,3}$/;
const todo: Fields = { kind: 'todo', at: '03-10' };
const dailyTodo: Fields = { kind: 'todo', at: '03-10 08:00', repeat: '每天' };

const quoted = (word: string) => `"\\+?${word.replace(/[+.*]/g, '\\$&')}(?:@[\\d-]+)?"`;
const spent = () => /^proposed \{"\+支出":\{[^{}]*"value":"50/;
const noted = (word: string) => new RegExp(`^changed \\{${quoted(word)}:\\{"kind":"note"`);
const onlyThis = (word: string) => new RegExp(`^\\w+ \\{${quoted(word)}:(?:\\{[^{}]*\\}|null)\\}`);

interface Turn {
  /** What is said. @ is the word, V its verb and O the rest. */
  readonly say: string;
  /** The pattern for what is changed, proposed and answered, in one text. */
  readonly want: (word: string) => RegExp;
}

/** How many words are tried: a turn of the whole app takes a while. */
const mostWords = 1000;
const longestExample = 60;

/** A rule for the whole app, to which each word is said once. With an `item`, one of each word lies there. */
function inApp(name: string, all: readonly string[], turns: readonly Turn[], item?: Fields): Law {
  const words = all.slice(0, mostWords);
  const findBreaches = async () => {
    await using device = await createTestDevice({ now: momentAt() });
    const services = await startServices(device);
    await layItems(services, item ? words.map(title => ({ ...item, title })) : []);
    const breaches: Breach[] = [];
    for (const word of words) breaches.push(...(await breachOf(services, word, turns)));
    return breaches;
  };
  return { name, words, findBreaches };
}

/** The first turn that does not come out as wanted. */
async function breachOf(
  services: Services,
  word: string,
  turns: readonly Turn[],
): Promise<readonly [] | readonly [Breach]> {
  for (const { say, want } of turns) {
    const text = say.replace('@', word).replace('V', word.charAt(0)).replace('O', word.slice(1));
    const found = await outcomeOf(services, text);
    if (want(word).test(found)) continue;
    const shared = found
      .replaceAll(text, '…')
      .replaceAll(word, '@')
      .slice(0, longestExample / 2);
    return [{ shared, example: `${text} → ${found.slice(0, longestExample)}` }];
  }
  return [];
}

async function outcomeOf(services: Services, text: string): Promise<string> {
  const chat = currentChatSession(services);
  const before = stored(services);
  chat.clear();
  await chat.submit(text);
  const rows = chat.messages.filter(({ isUser }) => !isUser);
  const changes = {
    changed: changesBetween(before, stored(services)),
    proposed: proposalsOf(services, rows),
  };
  const made = Object.entries(changes).filter(([, items]) => Object.keys(items).length > 0);
  const answer = rows.map(({ content }) => textOf(services, content)).join(' ');
  return [...made.map(([how, items]) => `${how} ${JSON.stringify(items)}`), answer.replace(/\s+/g, ' ')].join(
    ' ',
  );
}
