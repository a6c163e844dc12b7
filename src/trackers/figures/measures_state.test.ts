/*
 * Checks that a telling name or unit is enough by itself to give values a mean; 斤 counts through
 * its kind, kg.
 */
import { expect, test } from 'vitest';
import { measuresState } from './measures_state.ts';

test.each([
  [true, ['体重', '晨起体重', '体温', '血压', '心率', '心情', '睡眠', 'Weight'], ''],
  [true, ['静息', '车速'], '次/分'],
  [true, ['晨重', '宝宝'], '斤'],
  [false, ['跑步', '喝水', '读书', '花销', '健身'], '公里'],
])('values have a mean and no sum: %s for %j', (isState, names, unit) => {
  expect(names.map(name => measuresState(name, unit))).toEqual(names.map(() => isState));
});
