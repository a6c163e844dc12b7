/** How much of each substance is in the air, in micrograms per cubic metre. */
export interface Pollution {
  readonly pm2_5: number | null;
  readonly pm10: number | null;
  readonly ozone: number | null;
}

export interface AirQuality {
  readonly air: string;
  readonly airLevel: string;
  readonly airTips: string;
}

/**
 * The steps of the index in the Chinese standard HJ 633, and the amounts of each substance that give them. Other
 * substances hardly ever decide.
 */
const indexSteps = [0, 50, 100, 150, 200, 300, 400, 500];
const amountSteps: Readonly<Record<keyof Pollution, readonly number[]>> = {
  pm2_5: [0, 35, 75, 115, 150, 250, 350, 500],
  pm10: [0, 50, 150, 250, 350, 420, 500, 600],
  ozone: [0, 160, 200, 300, 400, 800, 1000, 1200],
};

const levels = [
  { upTo: 50, airLevel: '优', airTips: '空气很好，适合户外活动' },
  { upTo: 100, airLevel: '良', airTips: '空气不错，特别敏感的人宜减少外出' },
  { upTo: 150, airLevel: '轻度污染', airTips: '老人、儿童和病人宜减少剧烈的户外活动' },
  { upTo: 200, airLevel: '中度污染', airTips: '宜减少户外活动，外出可戴口罩' },
  { upTo: 300, airLevel: '重度污染', airTips: '宜留在室内，外出请戴口罩' },
  { upTo: 500, airLevel: '严重污染', airTips: '请留在室内，避免外出' },
];

/** The air of several hours: dust counts by its average, ozone by its worst hour. */
export function airQualityOf(hours: readonly Pollution[]): AirQuality {
  const amounts = (name: keyof Pollution) => hours.flatMap(hour => hour[name] ?? []);
  const index = Math.max(
    indexOf('pm2_5', averageOf(amounts('pm2_5'))),
    indexOf('pm10', averageOf(amounts('pm10'))),
    indexOf('ozone', Math.max(...amounts('ozone'))),
  );
  const level = levels.find(({ upTo }) => index <= upTo);
  if (!level || index < 0) return { air: '', airLevel: '', airTips: '' };
  return { air: String(index), airLevel: level.airLevel, airTips: level.airTips };
}

/** The index that an amount gives. Minus infinity for one that nobody knows. */
function indexOf(name: keyof Pollution, amount: number): number {
  if (!Number.isFinite(amount)) return Number.NEGATIVE_INFINITY;
  const steps = amountSteps[name];
  const above = steps.findIndex(step => amount <= step);
  if (above < 0) return 500;
  const [low = 0, high = 0] = [steps[above - 1], steps[above]];
  const [from = 0, to = 0] = [indexSteps[above - 1], indexSteps[above]];
  return Math.ceil(from + ((to - from) * (amount - low)) / (high - low || 1));
}

function averageOf(amounts: readonly number[]): number {
  return amounts.reduce((sum, amount) => sum + amount, 0) / amounts.length;
}
