import type { Services } from '../../app_state/services.ts';
import { openOutside } from './open_outside.ts';

const articles = 'https://baike.baidu.com/item';
const search = 'https://www.baidu.com/s';

/** An article of the encyclopedia. */
export interface EncyclopediaEntry {
  readonly url: string;
  /** Where to look for it should there be no such article. */
  readonly searchUrl: string;
}

/** The title and the number tell articles of one name apart. */
export function encyclopediaEntry(name: string, title = name, number?: string): EncyclopediaEntry {
  const path = [title.trim(), number].filter(part => part !== undefined).map(encodeURIComponent);
  return {
    url: [articles, ...path].join('/'),
    searchUrl: `${search}?${new URLSearchParams({ wd: `${name.trim()} 百度百科` })}`,
  };
}

/** In the user's own browser, which says itself when there is no internet. */
export function openEncyclopedia(services: Services, entry: EncyclopediaEntry): Promise<void> {
  return openOutside(services, entry.url);
}
