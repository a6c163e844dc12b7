import { ChangeNotifier } from '../../../base/change/change_notifier.ts';
import { KeywordMatcher } from '../../../base/text/keyword_matcher.ts';
import type { DeltaDocument } from '../../../richtext/delta/delta_document.ts';
import type { EditingSurface, TextRange } from '../surface/editing_surface.ts';

const longestPrefill = 256;

/** Finds words in the note. The match that the user has come to is the selection of the editor. */
export class FindInNote extends ChangeNotifier {
  isOpen = false;
  query = '';
  /** Replaced by another object whenever the search field is to take the focus. */
  focusRequest: { readonly selectsQuery: boolean } | null = null;
  matches: readonly number[] = [];
  /** Place of the selected match among all; -1 when none is selected. */
  current = -1;

  constructor(private readonly surface: () => EditingSurface | null) {
    super();
  }

  get statusText(): string {
    const { matches, current } = this;
    if (this.query === '') return '';
    if (matches.length === 0) return '无匹配';
    return current < 0 ? `共 ${matches.length} 项` : `${current + 1} / ${matches.length}`;
  }

  /** The match to be marked. Null while the search is closed: the editor shows its selection itself. */
  get marked(): TextRange | null {
    const index = this.matches[this.current];
    return this.isOpen && index !== undefined ? { index, length: this.query.length } : null;
  }

  open({ jump = true } = {}): void {
    const surface = this.surface();
    if (!surface) return;
    if (!this.isOpen) {
      const { index, length } = surface.selection;
      const selected = searchText(surface.document).slice(index, index + length);
      if (selected !== '' && length <= longestPrefill && !selected.includes('\n')) this.query = selected;
    }
    this.isOpen = true;
    this.run({ jump });
    this.takeFocus({ selectsQuery: true });
  }

  /** Searches for what is typed, but not for letters that an input method is still composing. */
  search(query: string, { isComposing = false } = {}): void {
    this.query = query;
    if (isComposing) this.notify();
    else this.run({ jump: true });
  }

  /** Searches again, as after a change of the note or its selection. */
  run({ jump = false } = {}): void {
    const surface = this.surface();
    if (!this.isOpen || !surface) return;
    const { selection } = surface;
    this.matches = findMatches(surface.document, this.query);
    this.current = this.selectedMatch(selection);
    if (jump && this.current < 0) this.current = this.matchFrom(selection.index);
    if (jump && this.current >= 0) this.selectCurrent(surface);
    else if (jump && selection.length > 0) surface.select({ index: selection.index, length: 0 });
    this.notify();
  }

  step(isBackward = false): void {
    if (!this.isOpen) this.open({ jump: false });
    const surface = this.surface();
    const { length } = this.matches;
    if (!surface || length === 0) return;
    const { selection } = surface;
    const selected = this.selectedMatch(selection);
    if (selected >= 0) this.current = (selected + (isBackward ? length - 1 : 1)) % length;
    else if (isBackward) this.current = this.matchBefore(selection.index);
    else this.current = this.matchFrom(selection.index + selection.length);
    this.selectCurrent(surface);
    this.takeFocus();
  }

  close(): void {
    if (!this.isOpen) return;
    this.end();
    this.surface()?.focus();
  }

  /** Forgets the search, since another note is shown. */
  reset(): void {
    this.query = '';
    this.end();
  }

  private end(): void {
    this.isOpen = false;
    this.matches = [];
    this.current = -1;
    this.notify();
  }

  private takeFocus({ selectsQuery = false } = {}): void {
    this.focusRequest = { selectsQuery };
    this.notify();
  }

  private selectCurrent(surface: EditingSurface): void {
    const index = this.matches[this.current];
    if (index !== undefined) surface.select({ index, length: this.query.length });
  }

  private selectedMatch({ index, length }: TextRange): number {
    return length === this.query.length ? this.matches.indexOf(index) : -1;
  }

  /** The first match from this place on, else the first of the note. */
  private matchFrom(index: number): number {
    const found = this.matches.findIndex(match => match >= index);
    return found < 0 && this.matches.length > 0 ? 0 : found;
  }

  private matchBefore(index: number): number {
    const found = this.matches.findLastIndex(match => match < index);
    return found < 0 ? this.matches.length - 1 : found;
  }
}

/** All places where the query stands, in any letter case; they may overlap. */
export function findMatches(document: DeltaDocument, query: string): readonly number[] {
  const [pattern] = new KeywordMatcher(query).patterns;
  if (!pattern) return [];
  // A lookahead takes no characters, so the search goes on right behind the start of a match.
  const starts = new RegExp(`(?=${pattern.source})`, 'giu');
  return [...searchText(document).matchAll(starts)].map(({ index }) => index);
}

/** The text to search, as long as the document: a picture is one character that nobody types. */
function searchText(document: DeltaDocument): string {
  return document.map(({ insert }) => (typeof insert === 'string' ? insert : '\ufffc')).join('');
}
