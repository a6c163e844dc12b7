/*
 * Turns pointer positions and key presses in a square of shades into saturation and value, both
 * from 0 to 100. It holds no state: each handler works out a whole shade from the current props
 * and passes it to onChange, and the thumb moves when new props arrive. Two range inputs inside
 * give keyboard and screen reader users one slider for each direction.
 */
import type { KeyboardEvent, PointerEvent } from 'react';
import { type Color, cssColor } from '../look/color.ts';
import { colorName } from './color_texts.ts';
import type { Hsv } from './hsv.ts';
import styles from './shade_area.module.css';

/**
 * The hue is left out since nothing here can change it.
 */
type Shade = Omit<Hsv, 'hue'>;

interface ShadeAreaProps {
  readonly hsv: Hsv;
  readonly color: Color;
  readonly onChange: (shade: Shade) => void;
}

/**
 * Each key's direction, one percent long. Keys that are not listed give undefined and are left to
 * the browser.
 */
const arrows: Partial<Record<string, Shade>> = {
  ArrowLeft: { saturation: -1, value: 0 },
  ArrowRight: { saturation: 1, value: 0 },
  ArrowDown: { saturation: 0, value: -1 },
  ArrowUp: { saturation: 0, value: 1 },
};

/** The area in which a shade of one hue is chosen: paler to the left, darker to the bottom. */
export function ShadeArea({ hsv, color, onChange }: ShadeAreaProps) {
  const { hue, saturation, value } = hsv;

  function drag(event: PointerEvent): void {
    // Moves count only while the pointer is captured, so mere hovering changes nothing. Pressing
    // captures first and then calls this, so a plain click chooses a shade too.
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    // Value grows upwards while clientY grows downwards, hence the distance from the bottom. In an
    // area of 200 by 100, a point 50 from the left and 25 above the bottom gives saturation 25 and
    // value 25.
    const { left, bottom, width, height } = event.currentTarget.getBoundingClientRect();
    onChange({
      saturation: percent((event.clientX - left) / width),
      value: percent((bottom - event.clientY) / height),
    });
  }

  function step(event: KeyboardEvent): void {
    const direction = arrows[event.key];
    if (!direction) return;
    // Otherwise the focused range input would also move by itself, and up or down would change the
    // saturation when that slider has the focus.
    event.preventDefault();
    // With Shift, a saturation of 97 and the right arrow give 107 percent, which is cut to 100.
    const size = event.shiftKey ? 10 : 1;
    onChange({
      saturation: percent((saturation + direction.saturation * size) / 100),
      value: percent((value + direction.value * size) / 100),
    });
  }

  const name = colorName(color);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the two sliders in it are what one operates without a pointer.
    <div
      className={styles.area}
      style={{ backgroundColor: `hsl(${hue} 100% 50%)` }}
      onPointerDown={event => {
        event.currentTarget.setPointerCapture(event.pointerId);
        drag(event);
      }}
      onPointerMove={drag}
      onKeyDown={step}
    >
      <input
        type="range"
        aria-label="饱和度"
        aria-valuetext={`${Math.round(saturation)}%，${name}`}
        value={saturation}
        onChange={event => onChange({ saturation: event.target.valueAsNumber, value })}
      />
      <input
        type="range"
        aria-label="明度"
        aria-orientation="vertical"
        aria-valuetext={`${Math.round(value)}%，${name}`}
        value={value}
        onChange={event => onChange({ saturation, value: event.target.valueAsNumber })}
      />
      <span
        className={styles.thumb}
        style={{ left: `${saturation}%`, bottom: `${value}%`, background: cssColor(color) }}
      />
    </div>
  );
}

function percent(fraction: number): number {
  // Limits the fraction before scaling, since a captured pointer can be dragged far outside the
  // area.
  return Math.min(Math.max(fraction, 0), 1) * 100;
}
