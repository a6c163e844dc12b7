const stems = '甲乙丙丁戊己庚辛壬癸';
const branches = '子丑寅卯辰巳午未申酉戌亥';
const animals = '鼠牛虎兔龙蛇马羊猴鸡狗猪';

/** A pair of a stem and a branch (干支). Sixty of them in turn number years, months, days and hours. */
export class Ganzhi {
  /** The place among the sixty pairs, from 0 甲子 to 59 癸亥. */
  readonly position: number;

  /** Takes any count of years, months, days or hours that begins with a 甲子. */
  constructor(count: number) {
    this.position = ((count % 60) + 60) % 60;
  }

  /** The stem, from 0 甲 to 9 癸. */
  get stemIndex(): number {
    return this.position % 10;
  }

  /** The branch, from 0 子 to 11 亥. */
  get branchIndex(): number {
    return this.position % 12;
  }

  toString(): string {
    return stems.charAt(this.stemIndex) + branches.charAt(this.branchIndex);
  }
}

export function zodiacAnimal({ branchIndex }: Ganzhi): string {
  return animals.charAt(branchIndex);
}

export function dayGanzhi(epochDay: number): Ganzhi {
  return new Ganzhi(epochDay + 17);
}
