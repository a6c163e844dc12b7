import { Ganzhi, zodiacAnimal } from '../lunar/ganzhi.ts';
import type { LunarDate } from '../lunar/lunar_date.ts';
import { solarTermsOfYear } from '../lunar/solar_terms.ts';
import { almanacRow } from './almanac_table.ts';

const stems = '甲乙丙丁戊己庚辛壬癸';
const branches = '子丑寅卯辰巳午未申酉戌亥';
const officers = '建除满平定执破危成收开闭';
const sixDays = ['先胜', '友引', '先负', '佛灭', '大安', '赤口'];

/** The elements by melody (纳音), each for two of the sixty days in turn. */
const nayins =
  `海中金 炉中火 大林木 路旁土 剑锋金 山头火 涧下水 城头土 白蜡金 杨柳木 泉中水 屋上土 霹雳火 松柏木 长流水
  沙中金 山下火 平地木 壁上土 金箔金 覆灯火 天河水 大驿土 钗钏金 桑柘木 大溪水 沙中土 天上火 石榴木 大海水`.split(
    /\s+/,
  );

const fetusGods =
  `占门碓 碓磨厕 厨灶炉 仓库门 房床栖 占门床 占碓磨 厨灶厕 仓库炉 房床门 占门栖 碓磨床 厨灶碓 仓库厕 房床炉
  占大门 碓磨栖 厨灶床 仓库碓 房床厕 占门炉 碓磨门 厨灶栖 仓库床 房床碓 占门厕 碓磨炉 厨灶门 仓库栖 占房床 占门碓
  碓磨厕 厨灶炉 仓库门 房床栖 占门床 占碓磨 厨灶厕 仓库炉 房床门 占门栖 碓磨床 厨灶碓 仓库厕 房床炉 占大门 碓磨栖
  厨灶床 仓库碓 房床厕 占门炉 碓磨门 厨灶栖 仓库床 房床碓 占门厕 碓磨炉 厨灶门 仓库栖 占房床`.split(/\s+/);

/** Where the fetus god is, by the first of the sixty days that has it there. */
const fetusPlaces: readonly (readonly [number, string])[] = [
  [0, '外东南'],
  [2, '外正南'],
  [7, '外西南'],
  [13, '外正西'],
  [18, '外西北'],
  [24, '外正北'],
  [29, '房内北'],
  [34, '房内中'],
  [36, '房内南'],
  [39, '房内西'],
  [40, '房内东'],
  [44, '房内中'],
  [45, '外东北'],
  [51, '外正东'],
  [56, '外东南'],
];

const stemTaboos =
  `甲不开仓财物耗散 乙不栽植千株不长 丙不修灶必见灾殃 丁不剃头头必生疮 戊不受田田主不祥 己不破券二比并亡
  庚不经络织机虚张 辛不合酱主人不尝 壬不泱水更难提防 癸不词讼理弱敌强`.split(/\s+/);
const branchTaboos =
  `子不问卜自惹祸殃 丑不冠带主不还乡 寅不祭祀神鬼不尝 卯不穿井水泉不香 辰不哭泣必主重丧 巳不远行财物伏藏
  午不苫盖屋主更张 未不服药毒气入肠 申不安床鬼祟入房 酉不会客醉坐颠狂 戌不吃犬作怪上床 亥不嫁娶不利新郎`.split(
    /\s+/,
  );

export function dayNayin({ dayGanzhi }: LunarDate): string {
  return nayins[Math.floor(dayGanzhi.position / 2)] ?? '';
}

/** Which of the six days (六曜) this one is. A leap month counts by its number. */
export function sixYao({ month, day }: LunarDate): string {
  return sixDays[(Math.abs(month) + day - 2) % 6] ?? '';
}

/** The first of the ten days (旬) that this one belongs to, and the two branches that none of them has: 甲子 空 戌亥. */
export function dayDecade({ dayGanzhi: { position } }: LunarDate): string {
  const first = position - (position % 10);
  const emptyBranch = (first + 10) % 12;
  const decade = stems.charAt(0) + branches.charAt(first % 12);
  return `${decade} 空 ${branches.slice(emptyBranch, emptyBranch + 2)}`;
}

export function dayOfficer({ dayGanzhi, monthGanzhi }: LunarDate): string {
  return officers.charAt((dayGanzhi.branchIndex - monthGanzhi.branchIndex + 12) % 12);
}

export function fetusGod({ dayGanzhi: { position } }: LunarDate): string {
  const place = fetusPlaces.findLast(([first]) => first <= position)?.[1];
  return `${fetusGods[position]} ${place}`;
}

export function chongZodiac({ dayGanzhi }: LunarDate): string {
  return zodiacAnimal(new Ganzhi(dayGanzhi.position + 6));
}

/** The pair and the animal that the day clashes with: (戊午)马. */
export function chongText(date: LunarDate): string {
  const { stemIndex, branchIndex } = date.dayGanzhi;
  return `(${stems.charAt((stemIndex + 4) % 10)}${branches.charAt((branchIndex + 6) % 12)})${chongZodiac(date)}`;
}

export function shaDirection({ dayGanzhi }: LunarDate): string {
  return '南东北西'.charAt(dayGanzhi.branchIndex % 4);
}

export function pengzuTaboo({ dayGanzhi }: LunarDate): string {
  return `${stemTaboos[dayGanzhi.stemIndex]} ${branchTaboos[dayGanzhi.branchIndex]}`;
}

export function dayGods({ monthGanzhi, dayGanzhi }: LunarDate): {
  readonly good: readonly string[];
  readonly bad: readonly string[];
} {
  const { goodGods, badGods } = almanacRow(monthGanzhi.branchIndex, dayGanzhi.position);
  return { good: goodGods.length > 0 ? goodGods : ['无'], bad: badGods.length > 0 ? badGods : ['无'] };
}

/** The third of a solar term that the day lies in, five days each: 冬至 初候. */
export function termPentad({ currentTerm, solar }: LunarDate): string {
  if (!currentTerm) return '';
  const days = solar.daysSince(currentTerm.start);
  return `${currentTerm.name} ${days < 5 ? '初' : days < 10 ? '二' : '三'}候`;
}

/**
 * The star of a day, from 0 一白 to 8 九紫. They rise from the 甲子 day nearest to the winter solstice and fall from that of
 * the summer one.
 */
export function dayNineStar({ solar }: LunarDate): number {
  const { year, epochDay: day } = solar;
  const [lastWinter, summer, winter] = [
    firstDayNear('冬至', year - 1),
    firstDayNear('夏至', year),
    firstDayNear('冬至', year),
  ];
  if (day >= winter) return (day - winter) % 9;
  if (day >= summer) return 8 - ((day - summer) % 9);
  return day >= lastWinter ? (day - lastWinter) % 9 : (lastWinter - day + 8) % 9;
}

function firstDayNear(term: string, year: number): number {
  const day = solarTermsOfYear(year).find(({ name }) => name === term)?.start.epochDay ?? 0;
  const position = (((day + 17) % 60) + 60) % 60;
  return position < 30 ? day - position : day + 60 - position;
}

export function nineStarText(index: number): string {
  const at = (signs: string) => signs.charAt(index);
  return `${at('一二三四五六七八九')}${at('白黑碧绿黄白赤白紫')} ${at('水土木木土金金土火')}星`;
}
