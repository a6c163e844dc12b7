const directions = ['北风', '东北风', '东风', '东南风', '南风', '西南风', '西风', '西北风'];

/** Where the wind comes from, by its degrees from north: 东南风. */
export function windDirection(degrees: number | null): string {
  return degrees === null ? '' : (directions[Math.round(degrees / 45) % 8] ?? '');
}

/** The strength of the wind on the scale of Beaufort, "3级", for a speed in kilometres an hour. */
export function windLevel(speed: number | null): string {
  return speed === null ? '' : `${Math.round((speed / 3.6 / 0.836) ** (2 / 3))}级`;
}
