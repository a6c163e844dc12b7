import { unitOf } from './units.ts';

const states =
  /体重|减[肥重]|身高|[腰胸臀]围|体脂|bmi|weight|[体气水室]温|温度|湿度|血[压糖氧脂]|高压|低压|眼压|尿酸|心率|心跳|脉搏|心情|情绪|压力|精力|疼痛|mood|睡眠|睡觉|sleep|视力|价格|[油金股房]价|余额|结余/i;

/** Whether records say two numbers, such as 138/85. */
export function measuresPairs(name: string): boolean {
  return /血压|blood ?pressure/i.test(name);
}

/** Units that tell how something is at the time, such as 次/分 and %. */
const ratios = /[/%％‰]|mmhg|kpa|bpm|配速/i;
/** Units that are never added up: whoever weighs something every day wants no sum, whatever they call it. */
const measures: ReadonlySet<string> = new Set(['kg', 'cm', '℃']);

/**
 * Whether values say how something is, like a weight, and not how much was done: they have a mean, but no sum. `name` is
 * that of the tracker, also with the category of its records.
 */
export function measuresState(name: string, unit = ''): boolean {
  return states.test(name) || ratios.test(unit) || measures.has(unitOf(unit).kind);
}
