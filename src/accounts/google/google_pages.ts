import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';

/** Reads a list page by page, and gives all that it holds. */
export async function listGoogleItems(
  readPage: (asked: { readonly pageToken?: string }) => Promise<JsonObject>,
): Promise<readonly JsonObject[]> {
  const items: JsonObject[] = [];
  const seen = new Set<string>();
  let pageToken: string | null = null;
  do {
    const page: JsonObject = await readPage(pageToken ? { pageToken } : {});
    items.push(...(readList(page.items) ?? []).filter(isJsonObject));
    pageToken = textForm(page.nextPageToken);
    if (pageToken && seen.has(pageToken)) throw new FormatError('Google 日历列表分页重复');
    if (pageToken) seen.add(pageToken);
  } while (pageToken);
  return items;
}
