/*
 * Shows the colour controls together on one page, each in a card. The first row and the custom
 * picker share one state, so a colour saved in the picker turns up in that row and in the dot
 * beside its heading. The row of note colours has a state of its own, and the disabled row stays
 * on the first material colour.
 */
import { useState } from 'react';
import { CardShell } from '../cards/card_shell.tsx';
import type { Color } from '../look/color.ts';
import { ColorPaletteRow } from './color_palette_row.tsx';
import styles from './color_samples.module.css';
import { ColorSwatchDot } from './color_swatch_dot.tsx';
import { CustomColorPicker } from './custom_color_picker.tsx';
import { materialColors, materialColorsAndBlack } from './palettes.ts';

const noteColors: readonly Color[] = [0xffffffff, 0xfffff9c4, 0xffffe0b2, 0xffc8e6c9, 0xffbbdefb];

export function ColorSamples() {
  return <Samples />;
}

function Samples() {
  // Not one of the 18 material colours, so the row appends it as a 19th swatch.
  const [color, setColor] = useState(0xff10b981);
  // Must be one of noteColors: a fixed row adds no swatch for another value, and none would be
  // ticked.
  const [noteColor, setNoteColor] = useState(0xfffff9c4);
  return (
    <main className={styles.page}>
      <h1>颜色</h1>
      <CardShell>
        <h2>
          <ColorSwatchDot color={color} /> 分组颜色
        </h2>
        <ColorPaletteRow value={color} onChange={setColor} />
      </CardShell>
      <CardShell>
        <h2>只有这些颜色</h2>
        <ColorPaletteRow value={noteColor} onChange={setNoteColor} colors={noteColors} isFixed />
      </CardShell>
      <CardShell>
        <h2>正在保存</h2>
        <ColorPaletteRow
          value={materialColors[0] ?? 0}
          onChange={setColor}
          colors={materialColorsAndBlack}
          disabled
        />
      </CardShell>
      <CardShell>
        <h2>自定义颜色</h2>
        <CustomColorPicker initialColor={0xff3b82f6} onSave={setColor} onCancel={() => {}} />
      </CardShell>
    </main>
  );
}
