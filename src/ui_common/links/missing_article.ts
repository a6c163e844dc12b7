import { withTimeLimit } from '../../base/async/time_limit.ts';
import type { Device } from '../../platform/device.ts';
import type { Http, HttpResponse } from '../../platform/http.ts';

const encyclopediaHosts = ['baike.baidu.com', 'wapbaike.baidu.com'];

/** Names the app as the browser of a phone: phones get pages that say what they are without running a script. */
const headers = {
  'user-agent':
    'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/124.0.0.0 Mobile Safari/537.36',
};

const patience = 2_000;
const mostRedirects = 5;

/**
 * Asks the encyclopedia whether it lacks an article. Without an answer, or without a clear one, there is an article.
 */
export async function isArticleMissing({ http, clock }: Device, address: string): Promise<boolean> {
  const asking = new AbortController();
  try {
    return await withTimeLimit(clock, patience, ask(http, address, asking.signal));
  } catch {
    return false;
  } finally {
    asking.abort();
  }
}

async function ask(http: Http, address: string, signal: AbortSignal): Promise<boolean> {
  let url = new URL(address);
  for (let redirects = 0; redirects <= mostRedirects && isEncyclopediaUrl(url); redirects++) {
    const response = await http.send({ url: url.href, headers, signal });
    const [next] = response.headers.get('location') ?? [];
    if (response.status < 300 || response.status > 399 || next === undefined) {
      return [404, 410].includes(response.status) || isMissingEntryPage(url, await readPage(response));
    }
    url = new URL(next, url);
  }
  return false;
}

function isEncyclopediaUrl({ protocol, hostname }: URL): boolean {
  return /^https?:$/.test(protocol) && encyclopediaHosts.includes(hostname);
}

/** Reads the page as far as its article begins. */
async function readPage(response: HttpResponse): Promise<string> {
  const decoder = new TextDecoder();
  let html = '';
  for await (const piece of response.body) {
    html += decoder.decode(piece, { stream: true });
    if (hasArticle(html)) break;
  }
  return html;
}

function hasArticle(html: string): boolean {
  return /\sclass\s*=\s*["'][^"']*(?:lemma-summary|basic-info|lemmaSummary|basicInfo)/.test(html);
}

const missingPhrases = ['您所访问的页面不存在', '您要访问的页面不存在', '您访问的页面不存在', '词条不存在'];

/**
 * Whether a page says that there is no such article. Articles quote such phrases too, so in the text they count only on
 * a short page.
 */
export function isMissingEntryPage({ pathname }: URL, html: string): boolean {
  if (hasArticle(html)) return false;
  const title = visibleText(/<title[^>]*>(.*?)<\/title>/is.exec(html)?.[1] ?? '');
  const text = visibleText(/<body.*/is.exec(html)?.[0] ?? '').slice(0, 1_500);
  // The page first wants to know whether a person asks.
  if (/百度安全验证/.test(title + text) || text.includes('请输入验证码')) return false;
  return (
    /^\/search\/none\/?$/.test(pathname) ||
    /百度百科尚未收录该?词条/.test(text) ||
    title.includes('页面不存在') ||
    /^404(?:错误)?(?:[-_—|]|$)/.test(title) ||
    missingPhrases.some(phrase => title.includes(phrase) || (text.length < 600 && text.includes(phrase)))
  );
}

function visibleText(html: string): string {
  return html.replace(/<(script|style)\b.*?<\/\1>|<[^>]*>|&nbsp;|\s/gis, '');
}
