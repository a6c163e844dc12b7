import packed from '../../../assets/almanac.txt?raw';
import { textLines } from '../../base/text/text_lines.ts';

interface TableRow {
  readonly yi: readonly string[];
  readonly ji: readonly string[];
  readonly goodGods: readonly string[];
  readonly badGods: readonly string[];
}

let table: { readonly words: readonly string[]; readonly rows: readonly string[] } | null = null;

/** What the classical rules say of a day, by the branch of its month (0 子) and its place among the sixty pairs. */
export function almanacRow(monthBranchIndex: number, dayPosition: number): TableRow {
  table ??= readTable();
  const row = table.rows[((monthBranchIndex + 10) % 12) * 60 + dayPosition] ?? '';
  const [yi = [], ji = [], goodGods = [], badGods = []] = row.split(',').map(namesOf);
  return { yi, ji, goodGods, badGods };
}

function readTable() {
  const [words = '', ...rows] = textLines(packed);
  return { words: words.split(' '), rows };
}

function namesOf(codes: string): readonly string[] {
  const names: string[] = [];
  for (let at = 0; at < codes.length; at += 2) {
    names.push(table?.words[Number.parseInt(codes.slice(at, at + 2), 36)] ?? '');
  }
  return names;
}
