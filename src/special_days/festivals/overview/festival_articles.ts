import { type EncyclopediaEntry, encyclopediaEntry } from '../../../ui_common/links/encyclopedia.ts';

/**
 * Numbers of the articles about festivals and solar terms. An article without a title of its own is called like the
 * festival.
 */
const articles: readonly (readonly [name: string, number: string, title?: string])[] = [
  ['北方小年', '9280829', '小年'],
  ['南方小年', '67214479'],
  ['小年', '9280829'],
  ['妇女节', '5956998', '国际劳动妇女节'],
  ['消费者权益日', '127966', '国际消费者权益日'],
  ['劳动节', '810559', '五一国际劳动节'],
  ['护士节', '487335', '国际护士节'],
  ['儿童节', '321613', '国际儿童节'],
  ['建党节', '9476564', '中国共产党成立纪念日'],
  ['建军节', '512834', '八一建军节'],
  ['抗日战争胜利纪念日', '10027966', '中国人民抗日战争胜利纪念日'],
  ['元旦', '137017'],
  ['中国人民警察节', '52233153'],
  ['情人节', '30001'],
  ['学雷锋纪念日', '2990513'],
  ['五四青年节', '520444'],
  ['中国医师节', '9193097'],
  ['教师节', '488934'],
  ['腊八节', '430373'],
  ['春节', '136876'],
  ['元宵节', '118213'],
  ['中元节', '22411'],
  ['中秋节', '128234'],
  ['重阳节', '128301'],
  ['辛亥革命纪念日', '1070239'],
  ['中国人民抗日战争胜利纪念日', '10027966'],
  ['母亲节', '127378'],
  ['父亲节', '226196'],
  ['立春', '8896'],
  ['雨水', '266315'],
  ['惊蛰', '9428'],
  ['春分', '16864'],
  ['清明', '34808'],
  ['谷雨', '6959'],
  ['立夏', '7587'],
  ['小满', '35961'],
  ['芒种', '487968'],
  ['夏至', '12033'],
  ['小暑', '488269'],
  ['大暑', '9849'],
  ['立秋', '9465'],
  ['处暑', '488721'],
  ['白露', '8039'],
  ['秋分', '9379'],
  ['寒露', '489013'],
  ['霜降', '9380'],
  ['立冬', '489331'],
  ['小雪', '1022094'],
  ['大雪', '12827'],
  ['冬至', '9381'],
  ['小寒', '8893'],
  ['大寒', '490438'],
];

const articlesByName = new Map(articles.map(article => [article[0], article]));

/** The article of the encyclopedia about a festival or a solar term. */
export function festivalEntry(name: string): EncyclopediaEntry {
  const [, number, title] = articlesByName.get(name.trim()) ?? [];
  return encyclopediaEntry(name, title, number);
}
