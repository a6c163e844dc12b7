/*
 * Checks the conversion between colours and their hue, saturation and value, and how the picker's
 * state keeps these in step with the typed text.
 */
import { expect, test } from 'vitest';
import { CustomColorPickerState } from './custom_color_picker.ts';
import { hsvOf, hsvToColor } from './hsv.ts';
import { materialColorsAndBlack } from './palettes.ts';

test('every colour comes back from its hue, saturation and value', () => {
  expect(materialColorsAndBlack.map(color => hsvToColor(hsvOf(color)))).toEqual(materialColorsAndBlack);
  // Green is the strongest channel, so the sector is 2 + 128 / 255, about 2.5, and the hue about
  // 150.1 degrees: hence closeTo.
  expect(hsvOf(0xff00ff80)).toEqual({ hue: expect.closeTo(150, 0), saturation: 100, value: 100 });
});

test('a colour dragged through grey keeps its hue', () => {
  const picker = new CustomColorPickerState({ initialColor: 0xff0000ff });
  // This gives white, whose own hue would read as 0, which is red. Blue returns only because the
  // state kept 240.
  picker.choose({ saturation: 0 });
  expect(picker.hexText).toBe('#FFFFFF');
  picker.choose({ saturation: 100 });
  expect(picker.color).toBe(0xff0000ff);
});

test('takes typed digits once they are complete, and forgets what is no colour', () => {
  const picker = new CustomColorPickerState({ initialColor: 0xff0000ff });
  // Four digits are too few, so the text stays as typed and the colour does not change.
  picker.typeHex('#ff88');
  expect([picker.color, picker.hexText]).toEqual([0xff0000ff, '#ff88']);
  picker.typeHex(' ff8800');
  expect(picker.color).toBe(0xffff8800);
  picker.typeHex('橙色');
  picker.endTyping();
  expect([picker.color, picker.hexText]).toEqual([0xffff8800, '#FF8800']);
});
