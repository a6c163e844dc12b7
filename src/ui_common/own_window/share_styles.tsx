import type { Cancel } from '../../base/time/clock.ts';
import { addSheet } from '../look/control_styles.tsx';

/**
 * The texts of the style sheets as they were written, by their addresses. What the browser tells of a sheet lacks
 * whatever variables fill.
 */
const texts = new Map<string, string>();
const pages = new Set<Document>();
let isFollowing = false;

/** Reads all style sheets. To be awaited before a small window opens, which then has all its styles at once. */
export async function fetchStyles(): Promise<void> {
  if (!isFollowing) {
    isFollowing = true;
    // A `load` event does not bubble.
    document.head.addEventListener('load', followLink, { capture: true });
  }
  await Promise.all([...document.querySelectorAll('link')].map(learnStyles));
}

/** Gives another document all style sheets, also those that come with what is fetched later. */
export function shareStyles(page: Document): Cancel {
  // The sheets keep their order: of two rules that weigh the same, the later one counts.
  const sheets = [...document.querySelectorAll('link')].map(({ href }) => texts.get(href) ?? '');
  addSheet(page, sheets.join('\n'));
  pages.add(page);
  return () => pages.delete(page);
}

function followLink({ target }: Event): void {
  if (target instanceof HTMLLinkElement) {
    learnStyles(target).catch(error => console.error('[shareStyles]', error));
  }
}

async function learnStyles({ rel, href }: HTMLLinkElement): Promise<void> {
  if (rel !== 'stylesheet' || texts.has(href)) return;
  const text = await (await fetch(href)).text();
  if (texts.has(href)) return;
  texts.set(href, text);
  for (const page of pages) addSheet(page, text);
}
