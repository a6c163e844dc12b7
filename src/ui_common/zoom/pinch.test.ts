import { expect, test } from 'vitest';
import { Pinch } from './pinch.ts';

const months = { height: 600, limit: (height: number) => Math.min(Math.max(height, 280), 1280) };

test.each([
  ['follows the fingers once they have moved apart', [100, 106, 159], [null, 600, 900]],
  ['does not tremble', [100, 104, 97], [null, null, null]],
  ['cannot tell from fingers that lie close together', [10, 40, 80], [null, null, null]],
  ['turns at once where there is a limit', [200, 180, 20, 40], [null, 600, 280, 560]],
])('%s', (_, distances, heights) => {
  const pinch = new Pinch(distances[0] ?? 0, months);
  expect(distances.map(distance => pinch.spread(distance))).toEqual(heights);
});
