import type { Coordinates } from '../../platform/position.ts';

const earthRadius = 6_378_137;

/** The distance as the crow flies. */
export function metresBetween(from: Coordinates, to: Coordinates): number {
  const [fromLatitude, toLatitude] = [radiansOf(from.latitude), radiansOf(to.latitude)];
  const north = Math.sin((toLatitude - fromLatitude) / 2);
  const east = Math.sin(radiansOf(to.longitude - from.longitude) / 2);
  const half = north ** 2 + Math.cos(fromLatitude) * Math.cos(toLatitude) * east ** 2;
  return 2 * earthRadius * Math.asin(Math.sqrt(half));
}

function radiansOf(degrees: number): number {
  return (degrees * Math.PI) / 180;
}
