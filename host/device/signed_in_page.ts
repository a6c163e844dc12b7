/*
 * Builds the page that ends a sign-in in the browser, as one string with the style and the logo
 * written into it, together with the headers to send with it.
 */
import logo from '../../assets/images/logo.svg?raw';

const style = `
:root { color-scheme: light dark }
body {
  display: flex; flex-direction: column; align-items: center; justify-content: center; box-sizing: border-box;
  min-height: 100dvh; margin: 0; padding: 24px; text-align: center;
  background: light-dark(#f7f8fa, #18181b); color: light-dark(#1f2937, #e5e7eb);
  font: 14px / 1.5 system-ui, "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif;
}
svg { width: 72px; margin-bottom: 20px }
h1 { margin: 0 0 8px; font-size: 20px; font-weight: 600 }
p { margin: 0; color: light-dark(#6b7280, #9ca3af) }`;

/**
 * The keys are the outcomes that `signedInPage` accepts; each gives a title and a line of text.
 */
const texts = {
  signedIn: ['可以回到Corvel日历了', '登录信息已收到，这个页面可以关闭。'],
  refused: ['登录未完成', '可以回到Corvel日历重试，这个页面可以关闭。'],
} as const;

/**
 * The policy forbids loading anything and allows only inline styles, which the page needs for its
 * `style` element. A script or an outside image added to the page would not work.
 */
export const pageHeaders = {
  'Content-Type': 'text/html; charset=utf-8',
  'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'none'",
  'Referrer-Policy': 'no-referrer',
  'Cache-Control': 'no-store',
};

/** The page that the user's browser shows in the end. Nothing can be fetched for it later: nobody listens any more. */
export function signedInPage(outcome: keyof typeof texts): string {
  // Both go into the markup as they are, so the texts above must be valid HTML. The empty `data:,`
  // icon keeps the browser from asking the server for one.
  const [title, text] = texts[outcome];
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${title}</title>
<style>${style}</style>
${logo}
<h1>${title}</h1>
<p>${text}</p>
</html>`;
}
