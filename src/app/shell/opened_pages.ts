import type { PageKey, PageOpener } from '../../app_state/page_opener.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { OpenLayers } from '../../ui_common/dialogs/open_layers.ts';

export interface OpenedPage {
  readonly id: number;
  readonly name: string;
  readonly input: unknown;
  /** Whether the page is open. A closed one still moves out of sight. */
  readonly open: boolean;
}

/** The pages that lie over the home page. The newest is on top. */
export class OpenedPages extends ChangeNotifier implements PageOpener {
  pages: readonly OpenedPage[] = [];
  /**
   * The order of pages, dialogs and menus, which open over and below each other. The back gesture closes the newest
   * one.
   */
  readonly layers = new OpenLayers();
  tabIds: readonly string[] = [];
  openTab: PageOpener['openTab'];
  private readonly leaveLayer = new Map<number, Cancel>();
  private readonly questions = new Map<number, () => Promise<boolean>>();
  private readonly leaving = new Map<number, Promise<boolean>>();
  private lastId = 0;

  /** The names of all pages are set once their views are there. */
  constructor(public knownNames: readonly string[] = []) {
    super();
  }

  get top(): OpenedPage | null {
    return this.pages.findLast(page => page.open) ?? null;
  }

  canOpen<Input>({ name }: PageKey<Input>): boolean {
    return this.knownNames.includes(name);
  }

  open<Input>(key: PageKey<Input>, input?: Input): void {
    const { name } = key;
    // A second press, before the page covers what was pressed, opens nothing more. The inputs are compared as texts,
    // since they may hold other functions.
    const isOpen = this.top?.name === name && JSON.stringify(this.top.input) === JSON.stringify(input);
    if (isOpen || !this.canOpen(key)) return;
    const id = ++this.lastId;
    this.change([...this.pages, { id, name, input, open: true }]);
    this.leaveLayer.set(
      id,
      this.layers.add(
        () => this.leave(id),
        () => this.giveWay(id),
      ),
    );
  }

  /**
   * Closes a page as the user does. It may still have something to save, and stays until that is done. False when it
   * stays for longer.
   */
  leave(id: number): Promise<boolean> {
    const leaving = this.leaving.get(id) ?? this.askToLeave(id).finally(() => this.leaving.delete(id));
    this.leaving.set(id, leaving);
    return leaving;
  }

  beforeLeaving(id: number, ask: () => Promise<boolean>): Cancel {
    this.questions.set(id, ask);
    return () => this.questions.delete(id);
  }

  close(id: number): void {
    this.change(this.pages.map(page => (page.id === id ? { ...page, open: false } : page)));
    this.questions.delete(id);
    this.leaveLayer.get(id)?.();
    this.leaveLayer.delete(id);
  }

  /** Removes a closed page once it is out of sight. */
  forget(id: number): void {
    this.change(this.pages.filter(page => page.id !== id));
  }

  private async askToLeave(id: number): Promise<boolean> {
    const ask = this.questions.get(id);
    if (ask && !(await ask().catch(() => false))) return false;
    this.close(id);
    return true;
  }

  /**
   * Makes room for something else that opens. The page is asked anew: what the user has answered to going back was not
   * meant for this.
   */
  private async giveWay(id: number): Promise<boolean> {
    await this.leaving.get(id);
    return this.leave(id);
  }

  private change(pages: readonly OpenedPage[]): void {
    this.pages = pages;
    this.notify();
  }
}
