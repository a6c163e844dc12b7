/*
 * Builds laws that read many short Chinese texts, each with a listed word in place of @, and
 * compare the results as strings. One maker holds each word against the reading of a plain word;
 * the other holds several readings of one deed against the first of them. A difference counts only
 * if it is part of the compared string. Nothing is read until findBreaches is called.
 */
import type { Breach, Law, WordLists } from './law.ts';
import { inForm, inTalk, type Reader } from './readings.ts';

/** Rules for how titles and what is said are read, with each word in the place of @. */
export function lawsOfTexts({ words, names, deeds }: WordLists): readonly Law[] {
  return [
    ...besideDates.map(pattern => asPlain('titles', words, '猫粮', inForm, pattern)),
    ...['明天下午3点@', '@明天下午3点'].map(pattern => asPlain('talk', words, '猫粮', inTalk, pattern)),
    ...withPeople.map(pattern => asPlain('names in titles', names, '小李', inForm, pattern)),
    ...[...withPeople, '明天下午3点@开会'].map(pattern =>
      asPlain('names in talk', names, '小李', inTalk, pattern),
    ),
    ...['每天8点@', '工作日8点半@', '每周三7点@', '每天早上8点@', '每周五3点@'].map(pattern =>
      asOne(`one hour whenever it is typed, ${pattern}`, deeds, deed =>
        hoursOfDay.map(time => {
          // Cuts 03-11T08:00 down to 08:00. The day may depend on whether that hour has passed
          // when it is typed; the hour and the repetition may not.
          const { when, repeat } = inForm(pattern.replace('@', deed), time);
          return [`typed at ${time}`, `${when.slice(6)} ${repeat}`];
        }),
      ),
    ),
    ...sameHours.map(hours =>
      asOne(`one hour however it is written, ${hours.join(' ')}`, deeds, deed =>
        hours.flatMap(hour =>
          [`明天${hour}${deed}`, `提醒我明天${hour}${deed}`, `${deed}明天${hour}`].map(text => [
            hour,
            inForm(text).when,
          ]),
        ),
      ),
    ),
    ...['明天下午3点@', '明天8点@', '今晚@', '明早@', '周五@', '6点半@', '下周每天早上7点@'].map(pattern =>
      asOne(`forms and talk agree, ${pattern}`, deeds, deed =>
        [inForm, inTalk].map(read => {
          const { when, title } = read(pattern.replace('@', deed));
          // Repetition is left out, since the two readers write it in different forms.
          return [read.name, `${when} «${title}»`];
        }),
      ),
    ),
    ...['每天早上8点@一次', '每周@一次', '每周三@一次', '每月@1次'].map(pattern =>
      asOne(`how often is no end, ${pattern}`, deeds, deed => {
        const text = pattern.replace('@', deed);
        // The repetition from talk holds its count, so 一次 taken as a count of one would differ
        // from the text without it.
        return [text, text.replace(/[一1]次$/, '')].map(said => ['as without it', inTalk(said).repeat]);
      }),
    ),
  ];
}

const besideDates = [
  '周五下午3点@',
  '@周五下午3点',
  '明天上午9点@',
  '@明天上午9点',
  '@ 3月20日',
  '@周五',
  '@下周三',
  '每周五@',
];
const withPeople = [
  '明天下午3点和@吃饭',
  '周五和@看电影',
  '约@周六上午10点打球',
  '每周三晚上7点陪@练琴',
  '给@过生日 3月20日',
];
/**
 * 08:10 lies between 8点 and 8点半, so one of these has passed and the other is still to come.
 */
const hoursOfDay = ['00:30', '06:30', '08:10', '10:30', '13:30', '18:30', '22:30'];
const sameHours = [
  ['6:40', '6点40', '6点40分', '六点四十'],
  ['7:30', '7点半', '七点半', '七点三十'],
  ['8:00', '8点', '八点', '8点钟', '8点整'],
];

/** The rule that each word is read as a plain one is. */
function asPlain(kind: string, words: readonly string[], plain: string, read: Reader, pattern: string): Law {
  const readWith = (word: string) => {
    const { when, repeat, title } = read(pattern.replace('@', word));
    return `${when} ${repeat} «${title}»`;
  };
  return {
    name: `${kind}, ${pattern}`,
    words,
    findBreaches: () => {
      const expected = readWith(plain);
      return words.flatMap((word): Breach[] => {
        const found = readWith(word);
        // If 猫粮 gives 03-11T15:00 «猫粮», then 牛奶 must give 03-11T15:00 «牛奶»: the same date and
        // repetition, with the word whole in the title.
        if (found === expected.replace(plain, word)) return [];
        const shared = pattern.startsWith('@') ? `…${word.slice(-1)}` : `${word.charAt(0)}…`;
        return [{ shared, example: `${pattern.replace('@', word)} → ${found}` }];
      });
    },
  };
}

type Said = readonly [name: string, found: string];

/** The rule that all that is said with a deed is read alike. */
function asOne(name: string, deeds: readonly string[], say: (deed: string) => readonly Said[]): Law {
  return {
    name,
    words: deeds,
    findBreaches: () =>
      deeds.flatMap((deed): Breach[] => {
        // The first pair is the standard. Only the first that differs from it is reported, so a
        // deed gives one breach at most, and an empty list gives none.
        const [[, first] = ['', ''], ...others] = say(deed);
        const other = others.find(([, found]) => found !== first);
        return other ? [{ shared: other[0], example: `${deed}: ${first}, ${other[1]}` }] : [];
      }),
  };
}
