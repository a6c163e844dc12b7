import type { PageOpener } from '../../app_state/page_opener.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';

export interface OpenedPage {
  readonly id: number;
  readonly key: string;
  readonly input: unknown;
  /** False while it moves out of sight. */
  readonly open: boolean;
}

/** The pages that lie over the home page, the newest on top. */
export class OpenedPages extends ChangeNotifier implements PageOpener {
  pages: readonly OpenedPage[] = [];
  private lastId = 0;

  constructor(private readonly knownKeys: readonly string[]) {
    super();
  }

  get top(): OpenedPage | null {
    return this.pages.findLast(page => page.open) ?? null;
  }

  get depth(): number {
    return this.pages.filter(page => page.open).length;
  }

  canOpen(key: string): boolean {
    return this.knownKeys.includes(key);
  }

  open(key: string, input?: unknown): void {
    // A second press, before the page covers what was pressed, opens nothing more.
    const isOpen = this.top?.key === key && this.top.input === input;
    if (isOpen || !this.canOpen(key)) return;
    this.change([...this.pages, { id: ++this.lastId, key, input, open: true }]);
  }

  close(id: number): void {
    this.change(this.pages.map(page => (page.id === id ? { ...page, open: false } : page)));
  }

  /** Closes the newest pages until so many are left. */
  closeDownTo(depth: number): void {
    if (this.depth <= depth) return;
    const kept = new Set(this.pages.filter(page => page.open).slice(0, depth));
    this.change(this.pages.map(page => (kept.has(page) ? page : { ...page, open: false })));
  }

  /** The page is out of sight. */
  forget(id: number): void {
    this.change(this.pages.filter(page => page.id !== id));
  }

  private change(pages: readonly OpenedPage[]): void {
    this.pages = pages;
    this.notify();
  }
}
