export type CycleLevelKind = 'flow' | 'pain';

export interface CycleLevel {
  readonly label: string;
  /** The value that earlier versions know. There are fewer values than levels. */
  readonly value: number;
}

/** The levels that the user chooses from, by number. 0 says nothing. */
export const cycleLevels: Readonly<Record<CycleLevelKind, readonly CycleLevel[]>> = {
  flow: [
    { label: '未记录', value: 0 },
    { label: '点滴', value: 4 },
    { label: '少量', value: 1 },
    { label: '中等', value: 2 },
    { label: '较多', value: 3 },
    { label: '非常多', value: 3 },
  ],
  pain: [
    { label: '未记录', value: 0 },
    { label: '不痛', value: 0 },
    { label: '轻度', value: 1 },
    { label: '中度', value: 2 },
    { label: '重度', value: 3 },
    { label: '非常痛', value: 3 },
  ],
};

export function valueOfLevel(kind: CycleLevelKind, level: number): number {
  return cycleLevels[kind][level]?.value ?? 0;
}

/** The level of a record that has only the value: the first one that stands for it. */
export function levelOfValue(kind: CycleLevelKind, value: number): number {
  return Math.max(
    cycleLevels[kind].findIndex(level => level.value === value),
    0,
  );
}

/** The symptoms by their keys, in the order in which they are offered. */
export const cycleSymptoms: Readonly<Record<string, string>> = {
  cramps: '腹部不适',
  headache: '头痛',
  fatigue: '疲倦',
  breast_tenderness: '胸部胀痛',
  bloating: '腹胀',
  mood: '情绪变化',
  sleep: '睡眠变化',
};

export function symptomLabel(key: string): string {
  return cycleSymptoms[key] ?? key;
}
