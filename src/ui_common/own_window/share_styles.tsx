import type { Cancel } from '../../base/time/clock.ts';
import { addSheet } from '../look/control_styles.tsx';

/** By the address of their sheet. What the browser tells of a sheet lacks whatever variables fill. */
const texts = new Map<string, string>();

/** So that the next small window has all its styles when it opens. */
export async function fetchStyles(): Promise<void> {
  await Promise.all(linkedSheets().map(fetchText));
}

/** Gives another document the style sheets that are there, and those that come with what is fetched later. */
export function shareStyles(page: Document): Cancel {
  const share = async (link: HTMLLinkElement) => {
    addSheet(page, texts.get(link.href) ?? (await fetchText(link)));
  };
  const shareAll = (links: readonly HTMLLinkElement[]) => {
    Promise.all(links.map(share)).catch(error => console.error('[shareStyles]', error));
  };
  shareAll(linkedSheets());
  const follow = ({ target }: Event) => {
    if (target instanceof HTMLLinkElement && target.sheet) shareAll([target]);
  };
  // Such events do not bubble.
  document.head.addEventListener('load', follow, { capture: true });
  return () => document.head.removeEventListener('load', follow, { capture: true });
}

function linkedSheets(): HTMLLinkElement[] {
  return [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')];
}

async function fetchText({ href }: HTMLLinkElement): Promise<string> {
  const text = texts.get(href) ?? (await (await fetch(href)).text());
  texts.set(href, text);
  return text;
}
