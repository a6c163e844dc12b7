/*
 * Reads and writes the browser's clipboard, and keeps in `copiedHere` the text that this page last
 * copied, whether by a copy or cut event or by `write`.
 */
import type { Clipboard, ClipboardContent } from '../clipboard.ts';

const plain = 'text/plain';
const html = 'text/html';

export class BrowserClipboard implements Clipboard {
  copiedHere = '';

  constructor() {
    const copied = ({ clipboardData, defaultPrevented }: ClipboardEvent) => {
      // A handler that prevented the default has supplied its own data, so that text counts;
      // otherwise the selection does.
      this.copiedHere = (defaultPrevented && clipboardData?.getData(plain)) || String(getSelection());
    };
    addEventListener('copy', copied);
    addEventListener('cut', copied);
  }

  canBeWatched(): Promise<boolean> {
    // Only Chromium knows this permission, so it is missing in the types.
    const name = 'clipboard-read' as PermissionName;
    // Even a denied permission gives true: only a browser that does not know the name rejects the
    // query.
    return navigator.permissions.query({ name }).then(
      () => true,
      () => false,
    );
  }

  async read(): Promise<ClipboardContent | null> {
    const [item] = await navigator.clipboard.read();
    if (!item?.types.includes(plain)) return null;
    const text = await textOf(item, plain);
    return item.types.includes(html) ? { text, html: await textOf(item, html) } : { text };
  }

  write(content: ClipboardContent): Promise<void> {
    const forms = { [plain]: content.text, ...(content.html !== undefined && { [html]: content.html }) };
    this.copiedHere = content.text;
    return navigator.clipboard.write([new ClipboardItem(forms)]);
  }
}

async function textOf(item: ClipboardItem, type: string): Promise<string> {
  return (await item.getType(type)).text();
}
