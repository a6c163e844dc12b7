import { createHash } from 'node:crypto';
import logo from '../../assets/images/logo.svg?raw';
import { selectedDarkPalette, selectedLightPalette } from '../../src/ui_common/look/color_presets.ts';
import { lookVariables } from '../../src/ui_common/look/look_variables.ts';
import type { AppPalette } from '../../src/ui_common/look/palette.ts';
import { PlainAnswer } from '../web/plain_answer.ts';
import { html, type Markup } from './markup.ts';
import pageStyle from './page.css?raw';

interface PageOptions {
  readonly title: string;
  readonly summary?: string;
  readonly status?: number;
  /** Rules of this page alone. Nothing that came with a request is part of them unchecked. */
  readonly style?: string;
}

const style = `:root{${variables(selectedLightPalette('default'))}}
@media (prefers-color-scheme:dark){:root{${variables(selectedDarkPalette('default'))}}}
${pageStyle}`;
const icon = `data:image/svg+xml,${encodeURIComponent(logo)}`;

/** A page without scripts, in the colours of the app. */
export function page(body: Markup, { title, summary = '', status = 200, style: own = '' }: PageOptions) {
  const rules = style + own;
  const policy = [
    "default-src 'none'",
    `style-src 'sha256-${createHash('sha256').update(rules).digest('base64')}'`,
    'img-src data:',
    "form-action 'self'",
    "base-uri 'none'",
    "frame-ancestors 'none'",
  ];
  const head = html`<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover">
<meta name="color-scheme" content="light dark">
<meta name="robots" content="noindex">
<meta name="format-detection" content="telephone=no">
<meta property="og:title" content="${title}">
<meta property="og:description" content="${summary}">
<title>${title}</title>
<link rel="icon" href="${icon}">
`;
  const text = `${head.text}<style>${rules}</style>\n</head>\n${
    html`<body>
<header class="brand"><img src="${icon}" alt="">Corvel日历</header>
${body}
</body>
</html>
`.text
  }`;
  return new PlainAnswer('text/html', text, {
    status,
    headers: { 'content-security-policy': policy.join('; '), 'referrer-policy': 'no-referrer' },
  });
}

/** A page that says why another one cannot be shown. */
export function notice(status: number, title: string, advice: string): PlainAnswer {
  return page(
    html`<main class="notice">
<div class="leaf" aria-hidden="true"><span></span><b>·</b></div>
<h1>${title}</h1>
<p>${advice}</p>
</main>`,
    { title, status },
  );
}

function variables(palette: AppPalette): string {
  return Object.entries(lookVariables(palette))
    .filter(([name]) => pageStyle.includes(`${name})`))
    .map(([name, color]) => `${name}:${color}`)
    .join(';');
}
