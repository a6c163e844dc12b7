interface TemperatureLine {
  /** How high each point lies, from 0 for the lowest to 1. Null where the temperature is not known. */
  readonly heights: readonly (number | null)[];
  /** The points of each piece, as SVG takes them: the line has a gap where a temperature is missing. */
  readonly pieces: readonly string[];
}

/** A line through these temperatures, each in a column that is 1 wide. The line is 1 high. */
export function temperatureLine(temperatures: readonly (number | null)[]): TemperatureLine {
  const known = temperatures.filter(temperature => temperature !== null);
  const lowest = Math.min(...known);
  const span = Math.max(1, Math.max(...known) - lowest);
  const heights = temperatures.map(temperature =>
    temperature === null ? null : (temperature - lowest) / span,
  );
  const pieces: string[][] = [[]];
  for (const [column, height] of heights.entries()) {
    if (height === null) pieces.push([]);
    else pieces.at(-1)?.push(`${column + 0.5},${1 - height}`);
  }
  return { heights, pieces: pieces.filter(points => points.length > 1).map(points => points.join(' ')) };
}
