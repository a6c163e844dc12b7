import type { CycleLevelKind } from '../../rules/cycle_levels.ts';

interface CycleLevelGlyphProps {
  readonly kind: CycleLevelKind;
  /** How strong it was, from 0 to 5. */
  readonly level: number;
  /** The size in pixels, with text of the usual size. */
  readonly size: number;
  /** The colour, if not that of the accent. */
  readonly color?: string;
}

const outlines: Record<CycleLevelKind, string> = {
  flow: 'M8 1.5C6 4.5 2.8 7.3 2.8 10C2.8 16 13.2 16 13.2 10C13.2 7.3 10 4.5 8 1.5Z',
  pain: 'M9 1.5L3 9H7L6 14.5L13 6.5H9Z',
};
const noPain = 'M13.5 8A5.5 5.5 0 1 1 2.5 8A5.5 5.5 0 1 1 13.5 8M5.5 8H10.5';

/** How far each level fills its outline. */
const fillings: Record<CycleLevelKind, readonly number[]> = {
  flow: [0, 0.22, 0.4, 0.62, 0.84, 1],
  pain: [0, 0, 0.25, 0.5, 0.75, 1],
};

/** A drop or a bolt that is the fuller the stronger it was. */
export function CycleLevelGlyph({
  kind,
  level,
  size,
  color = 'var(--cv-accent-text)',
}: CycleLevelGlyphProps) {
  const isPainless = kind === 'pain' && level === 1;
  const outline = isPainless ? noPain : outlines[kind];
  const top = 15 - 14 * (fillings[kind][level] ?? 0);
  const length = `${size / 16}rem`;
  return (
    <svg
      viewBox="0 0 16 16"
      style={{ flex: 'none', width: length, height: length, color }}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.25}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {!isPainless && (
        // The inner picture cuts off what lies above the level.
        <svg y={top} width={16} height={16 - top} viewBox={`0 ${top} 16 ${16 - top}`} aria-hidden="true">
          <path d={outline} fill="currentColor" stroke="none" />
        </svg>
      )}
      <path d={outline} />
    </svg>
  );
}
