/** The usual names of festivals that some lists call otherwise. */
const usualNames: Readonly<Record<string, string>> = {
  五一: '劳动节',
  青年节: '五四青年节',
  龙头节: '龙抬头',
  消费者日: '消费者权益日',
  万圣夜: '万圣节前夜',
};

/** The names of a day from several lists, each festival once: 国庆 beside 国庆节 says nothing more. */
export function eachFestivalOnce(names: readonly string[]): readonly string[] {
  const all = new Set(names.filter(name => name !== ''));
  const isSaidBetter = (name: string) =>
    [`${name}节`, usualNames[name]].some(other => other && all.has(other));
  return [...all].filter(name => !isSaidBetter(name));
}
