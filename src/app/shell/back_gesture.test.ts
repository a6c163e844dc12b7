import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { PageKey } from '../../app_state/page_opener.ts';
import { closeLayersOnBack, type WindowHistory } from './back_gesture.ts';
import { OpenedPages } from './opened_pages.ts';

/** A history that moves a moment later, as that of a browser does. */
class FakeHistory implements WindowHistory {
  readonly depth = 0;
  private entries = [0];
  private at = 0;
  private moved: (depth: number) => void = () => {};

  get length(): number {
    return this.entries.length;
  }

  push(depth: number): void {
    this.entries = [...this.entries.slice(0, ++this.at), depth];
  }

  go(entries: number): void {
    queueMicrotask(() => {
      this.at += entries;
      this.moved(this.entries[this.at] ?? 0);
    });
  }

  onMove(call: (depth: number) => void): () => void {
    this.moved = call;
    return () => {};
  }
}

test('going back closes the newest page, and a closed page leaves nothing to go back to', async () => {
  const history = new FakeHistory();
  const pages = new OpenedPages(['settings', 'privacy']);
  closeLayersOnBack(pages.layers, history);
  const open = () => pages.pages.filter(page => page.open).map(page => page.name);
  const settled = () => new Promise(resolve => setTimeout(resolve));

  pages.open(new PageKey('settings'));
  pages.open(new PageKey('privacy'));
  history.go(-1);
  await settled();
  expect(open()).toEqual(['settings']);

  // One page takes the place of another: the history still moves while the next one opens.
  pages.close(pages.top?.id ?? 0);
  pages.open(new PageKey('privacy'));
  await settled();
  expect(open()).toEqual(['privacy']);
  history.go(-1);
  await settled();
  expect(open()).toEqual([]);

  // The user goes forward again, to a page that is gone.
  history.go(1);
  await settled();
  expect(open()).toEqual([]);
  pages.open(new PageKey('settings'));
  expect([open(), history.length]).toEqual([['settings'], 2]);
});

test('a page that has something to save stays until that is done, and longer if it says so', async () => {
  const pages = new OpenedPages(['note']);
  pages.open(new PageKey('note'));
  const [{ id = 0 } = {}] = pages.pages;
  const answers: ((mayClose: boolean) => void)[] = [];
  pages.beforeLeaving(id, () => new Promise(resolve => answers.push(resolve)));
  for (const mayClose of [false, true]) {
    pages.layers.closeDownTo(0);
    void pages.leave(id);
    expect(pages.top?.id).toBe(id);
    answers.at(-1)?.(mayClose);
    await new Promise(resolve => setTimeout(resolve));
    expect([answers.length, pages.top === null]).toEqual([mayClose ? 2 : 1, mayClose]);
  }

  // Another page that opens while this one is being left waits for that, and asks anew if it stays.
  pages.open(new PageKey('note'));
  pages.beforeLeaving(pages.top?.id ?? 0, () => new Promise(resolve => answers.push(resolve)));
  pages.layers.closeDownTo(0);
  const left = pages.layers.leaveAll(new ManualClock(0));
  answers[2]?.(false);
  await vi.waitFor(() => expect(answers).toHaveLength(4));
  answers[3]?.(true);
  expect([await left, pages.top]).toEqual([true, null]);
});
