interface Unit {
  /** Names what the unit measures. Values of different kinds cannot be added up. */
  readonly kind: string;
  /** How much one of it is in the unit that the kind is named after. */
  readonly size: number;
}

const namesOfUnits = [
  ['kg', '公斤', '千克'],
  ['g', '克'],
  ['km', '公里', '千米'],
  ['m', '米'],
  ['cm', '厘米', '公分'],
  ['l', '升'],
  ['ml', '毫升', 'cc'],
  ['h', '小时', '个小时', '钟头'],
  ['min', '分钟'],
  ['元', '块', '块钱', '¥', '￥', 'rmb'],
  ['℃', '°c', '摄氏度'],
  ['kcal', '千卡', '大卡'],
] as const;

const units = new Map<string, Unit>([
  ...namesOfUnits.flatMap(names => names.map(name => [name, { kind: names[0], size: 1 }] as const)),
  ['斤', { kind: 'kg', size: 0.5 }],
  ['市斤', { kind: 'kg', size: 0.5 }],
]);

/** Finds a unit. One that is not known is a kind of its own, and so is none: nobody knows what 3 and 3 km add up to. */
export function unitOf(name: string): Unit {
  const known = name.trim().toLowerCase();
  return units.get(known) ?? { kind: known, size: 1 };
}

/** How much one of `written` is in `unit`, where either may be missing. Null where nobody knows: 5公里 are no 5 kg. */
export function unitsIn(unit: string, written: string): number | null {
  // 分 is short for 分钟.
  if (written === '' || unit.trim() === '' || unit.trim().startsWith(written)) return 1;
  const [own, other] = [unitOf(unit), unitOf(written)];
  return own.kind === other.kind ? other.size / own.size : null;
}
