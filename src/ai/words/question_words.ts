/** Words that make a text a question, with or without a mark. */
export const questionWords = new RegExp(
  [
    '[?？吗]|呢$|什么|啥|谁|哪|(?<!提前)几(?!个朋友|位|乎)|多[少久长大远高重]|怎么|咋|怎样|如何|干嘛',
    String.raw`有没有|有无|是否|(.)[不没]\1(?!了)|[么嘛不]$|[有吃做去来到写买交了][没不]$|没有?$|(?<last>.)还是.{1,4}\k<last>.?$`,
  ].join('|'),
);

/** Words that ask to be told or shown something: 把地址发我. */
export const asksToSee = /发给?我|告诉我|给我看|[发念读]给|[看查](?:看|一?下)|列(?:一下|出来|给我)|来着/;

/** Questions about days off, even where 上班 stands on the calendar: 国庆节上班吗. */
export const asksToWork = /上班[吗么嘛]|上不上班|(?:哪天|几号|周几)(?:要|开始|才)?上班/;

/** Whether a text asks something, or guesses and wants to hear whether it is so: 明天没课吧. */
export function asksOrGuesses(text: string): boolean {
  return questionWords.test(text) || /[吧没]$/.test(text);
}

/** Removes the mark of a question that is one without it: 春节还有多久？. 春节？ asks by its mark alone. */
export function withoutMark(text: string): string {
  const rest = text.replace(/[?？\s]+$/, '');
  return questionWords.test(rest) ? rest : text;
}
