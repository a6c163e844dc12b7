/*
 * Builds the style sheet of a workbook as one XML string. Fonts, fills and borders stand in lists,
 * the cell formats refer to them by position, and `cellStyle` in turn holds positions in the list
 * of formats. So the order of these arrays is a contract: an entry put in the middle shifts the
 * meaning of those behind it. The colours of lessons are normalized, freed of duplicates and made
 * lighter, and each gets one fill and one format at the same offset.
 */
import { type XmlAttributes, xmlTag } from '../../base/xml/write_xml.ts';
import type { Course } from '../data/course.ts';
import { decimalText, spreadsheetNamespace } from './worksheet_xml.ts';

/** What cells look like, by the number that they name. */
export const cellStyle = {
  header: 1,
  label: 2,
  text: 3,
  title: 4,
  subtitle: 5,
  dayHead: 6,
  period: 7,
  emptyCell: 8,
  /** The style of lessons in the first colour; the other colours follow. */
  lesson: 9,
} as const;

/**
 * Positions in the `fills` of writeStylesXml. Spreadsheet programs reserve the first two for
 * "none" and "gray125", so the solid ones begin at 2, and 5 is the first colour of the lessons.
 */
const [headerFill, labelFill, periodFill, lessonFill] = [2, 3, 4, 5];
const centered = { horizontal: 'center', vertical: 'center' };
const wrapped = { vertical: 'center', wrapText: 1 };

/** The digits of a colour: "4C8EE8", also where a text has a "#" or the opacity in front. */
export function normalizeHexColor(text: string): string {
  // "#FF4C8EE8" loses its "#" and then its first two digits. Fewer than six digits, as in "#abc",
  // give the default colour.
  const digits = text.replace(/[^\da-f]/gi, '').toUpperCase();
  return digits.length < 6 ? '4C8EE8' : digits.slice(-6);
}

/** The colour made so light that dark text stands well on it. */
export function lightenHexColor(color: string): string {
  return color.replace(/../g, digits => {
    const part = Number.parseInt(digits, 16);
    // Each part goes 84 % of its way to 255. For 4C, which is 76, that is 76 + 179 × 0.84 =
    // 226.36, so E2; the whole of "4C8EE8" becomes "E2EDFB".
    return Math.round(part + (255 - part) * 0.84)
      .toString(16)
      .padStart(2, '0')
      .toUpperCase();
  });
}

export function distinctCourseColors(courses: readonly Course[]): readonly string[] {
  // Normalizing comes first, so that colours which differ only in case, "#" or opacity count as
  // one. A set keeps the order of first appearance, which decides the style number of each colour.
  return [...new Set(courses.map(({ colorArgb }) => normalizeHexColor(colorArgb)))];
}

/** The looks of all cells. `colors` are those of the lessons, whose texts have a size of their own. */
export function writeStylesXml(colors: readonly string[], fontSize: number): string {
  const fonts = [
    font({ size: 11 }),
    font({ size: 11, color: 'FFFFFFFF', isBold: true }),
    font({ size: 11, color: 'FF1C3557', isBold: true }),
    font({ size: 18, color: 'FF172033', isBold: true, name: 'Aptos Display' }),
    font({ size: 10, color: 'FF64748B' }),
    font({ size: Math.min(20, Math.max(9, fontSize)), color: 'FF1C3557', isBold: true }),
  ];
  const fills = [
    fill({ patternType: 'none' }),
    fill({ patternType: 'gray125' }),
    ...['3F83EA', 'EAF2FF', 'F8FAFD', ...colors.map(lightenHexColor)].map(color =>
      fill(
        { patternType: 'solid' },
        xmlTag('fgColor', { rgb: `FF${color}` }),
        xmlTag('bgColor', { indexed: 64 }),
      ),
    ),
  ];
  const sides = ['left', 'right', 'top', 'bottom'];
  const line = xmlTag('color', { rgb: 'FFDCE3ED' });
  const borders = [
    xmlTag('border', {}, ...[...sides, 'diagonal'].map(side => xmlTag(side))),
    xmlTag('border', {}, ...sides.map(side => xmlTag(side, { style: 'thin' }, line)), xmlTag('diagonal')),
  ];
  // The position here is the number in `cellStyle`, with the plain format at 0. Nine formats stand
  // before the lessons, so three colours get the styles 9, 10 and 11 with the fills 5, 6 and 7.
  const formats = [
    format({}),
    format({ fontId: 1, fillId: headerFill, borderId: 1 }, centered),
    format({ fontId: 2, fillId: labelFill, borderId: 1 }, { vertical: 'center' }),
    format({ borderId: 1 }, wrapped),
    format({ fontId: 3 }, centered),
    format({ fontId: 4 }, centered),
    format({ fontId: 2, fillId: labelFill, borderId: 1 }, { ...centered, wrapText: 1 }),
    format({ fontId: 2, fillId: periodFill, borderId: 1 }, { ...centered, wrapText: 1 }),
    format({ borderId: 1 }, { vertical: 'top', wrapText: 1 }),
    ...colors.map((_, at) =>
      format(
        { fontId: 5, fillId: lessonFill + at, borderId: 1 },
        { horizontal: 'left', ...wrapped, indent: 1 },
      ),
    ),
  ];
  const plain = { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 };
  return xmlTag(
    'styleSheet',
    { xmlns: spreadsheetNamespace },
    counted('fonts', fonts),
    counted('fills', fills),
    counted('borders', borders),
    counted('cellStyleXfs', [xmlTag('xf', plain)]),
    counted('cellXfs', formats),
    counted('cellStyles', [xmlTag('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })]),
  );
}

interface FontLook {
  readonly size: number;
  readonly color?: string;
  readonly isBold?: boolean;
  readonly name?: string;
}

function font({ size, color, isBold, name = 'Aptos' }: FontLook): string {
  return xmlTag(
    'font',
    {},
    isBold ? xmlTag('b') : '',
    color ? xmlTag('color', { rgb: color }) : '',
    xmlTag('sz', { val: decimalText(size) }),
    xmlTag('name', { val: name }),
  );
}

function fill(pattern: XmlAttributes, ...colors: readonly string[]): string {
  return xmlTag('fill', {}, xmlTag('patternFill', pattern, ...colors));
}

function format(parts: XmlAttributes, alignment?: XmlAttributes): string {
  // `parts` replaces the zeros before it, while `xfId` stands last and stays 0, the only entry of
  // `cellStyleXfs`.
  const attributes = { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0, ...parts, xfId: 0 };
  return alignment
    ? xmlTag('xf', { ...attributes, applyAlignment: 1 }, xmlTag('alignment', alignment))
    : xmlTag('xf', attributes);
}

function counted(name: string, items: readonly string[]): string {
  return xmlTag(name, { count: items.length }, ...items);
}
