/** Whatever covers less is no keyboard, but a bar of the browser that comes and goes. */
const leastHeight = 120;

/**
 * Tells style sheets how much of the page a phone's keyboard covers, and how far the browser has moved the page up for
 * it. The page itself keeps its height: only what lies over it and takes texts makes room.
 */
export function followKeyboard(): void {
  keepSize();
  const { visualViewport: seen } = window;
  const { style } = document.documentElement;
  if (!seen) return;
  let known = '';
  const follow = () => {
    // In a page that the user has zoomed, less is seen without any keyboard, and it was the user who moved it.
    const hidden = Math.round(document.documentElement.clientHeight - seen.height * seen.scale);
    const moved = hidden < leastHeight || seen.scale > 1 ? 0 : seen.offsetTop;
    const covered = hidden < leastHeight ? 0 : hidden - moved;
    const now = `${moved} ${covered}`;
    if (now === known) return;
    known = now;
    style.setProperty('--cv-moved-up', `${moved}px`);
    style.setProperty('--cv-keyboard', `${covered}px`);
    // The bar for gestures needs no room of its own, since it lies below the keyboard.
    style.setProperty('--cv-safe-bottom', covered > 0 ? '0px' : '');
    if (covered > 0) showCaret();
  };
  seen.addEventListener('resize', follow);
  seen.addEventListener('scroll', follow);
}

/** Keeps an iPhone from zooming into each field with small letters, which it never undoes. The user can still zoom. */
function keepSize(): void {
  if (!CSS.supports('-webkit-touch-callout: none')) return;
  const size = document.querySelector<HTMLMetaElement>('meta[name=viewport]');
  if (size) size.content += ', maximum-scale=1';
}

/** Scrolls to the caret. The browser has done so already, but before the keyboard took its room. */
function showCaret(): void {
  const { activeElement: field } = document;
  const line = getSelection()?.anchorNode?.parentElement;
  const place = line && field?.contains(line) ? line : field;
  place?.scrollIntoView({ block: 'nearest' });
}
