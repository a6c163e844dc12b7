/** Some browsers have bars that come and go in the same way. */
const leastHeight = 120;

/**
 * Tells style sheets how much of the page a phone's keyboard covers, and how far the browser has moved the page up for it.
 * The page itself stays as high as it was: only what lies over it and takes texts makes room.
 */
export function followKeyboard(): void {
  keepSize();
  const { visualViewport: seen } = window;
  const { style } = document.documentElement;
  if (!seen) return;
  let known = '';
  const follow = () => {
    // Of a page that the user has made larger, less is seen without any keyboard, and it was the user who moved it.
    const hidden = Math.round(document.documentElement.clientHeight - seen.height * seen.scale);
    const moved = hidden < leastHeight || seen.scale > 1 ? 0 : seen.offsetTop;
    const covered = hidden < leastHeight ? 0 : hidden - moved;
    const now = `${moved} ${covered}`;
    if (now === known) return;
    known = now;
    style.setProperty('--cv-moved-up', `${moved}px`);
    style.setProperty('--cv-keyboard', `${covered}px`);
    // The bar for gestures lies below the keyboard.
    style.setProperty('--cv-safe-bottom', covered > 0 ? '0px' : '');
    if (covered > 0) showCaret();
  };
  seen.addEventListener('resize', follow);
  seen.addEventListener('scroll', follow);
}

/** An iPhone makes the page larger for each field with small letters, and leaves it so. Two fingers still can. */
function keepSize(): void {
  if (!CSS.supports('-webkit-touch-callout: none')) return;
  const size = document.querySelector<HTMLMetaElement>('meta[name=viewport]');
  if (size) size.content += ', maximum-scale=1';
}

/** The browser has looked for it before there was less room. */
function showCaret(): void {
  const { activeElement: field } = document;
  const line = getSelection()?.anchorNode?.parentElement;
  const place = line && field?.contains(line) ? line : field;
  place?.scrollIntoView({ block: 'nearest' });
}
