import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { isArticleMissing } from './missing_article.ts';
import { openOutside } from './open_outside.ts';

const articles = 'https://baike.baidu.com/item';
const search = 'https://www.baidu.com/s';

/** An article of the encyclopedia. */
export interface EncyclopediaEntry {
  readonly url: string;
  /** Address of a search, should there be no such article. */
  readonly searchUrl: string;
}

/** The article about something. The title and the number tell articles of one name apart. */
export function encyclopediaEntry(name: string, title = name, number?: string): EncyclopediaEntry {
  const path = [title.trim(), number].filter(part => part !== undefined).map(encodeURIComponent);
  return {
    url: [articles, ...path].join('/'),
    searchUrl: `${search}?${new URLSearchParams({ wd: `${name.trim()} 百度百科` })}`,
  };
}

/** Addresses that are being opened. A second press meanwhile opens no second window. */
const underWay = new Set<string>();

/** Opens the article in the user's own browser, or the search when the encyclopedia says that it has none. */
export async function openEncyclopedia(
  services: Services,
  { url, searchUrl }: EncyclopediaEntry,
): Promise<void> {
  if (underWay.has(url)) return;
  underWay.add(url);
  try {
    await openOutside(services, (await isArticleMissing(services.get(deviceKey), url)) ? searchUrl : url);
  } finally {
    underWay.delete(url);
  }
}
