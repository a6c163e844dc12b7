import type { RegisteredPage, RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const pageFiles = import.meta.glob<readonly RegisteredPage[]>('../../**/*.page.tsx', {
  eager: true,
  import: 'pages',
});
const tabFiles = import.meta.glob<RegisteredTab>('../../**/*.tab.tsx', { eager: true, import: 'tab' });

/** All pages that `PageOpener` can open over the home page, by their names. */
export const keyedPages = byName(Object.values(pageFiles).flat(), page => page.name);

/** The pages behind the tabs, by the ids of these. */
export const tabPages = byName(Object.values(tabFiles), tab => tab.id);

/** Makes a map by name. Fails where two share a name: one of them could never be reached. */
function byName<T>(list: readonly T[], nameOf: (entry: T) => string): ReadonlyMap<string, T> {
  const named = new Map<string, T>();
  for (const entry of list) {
    const name = nameOf(entry);
    if (named.has(name)) throw new Error(`Two pages are named ${name}`);
    named.set(name, entry);
  }
  return named;
}
