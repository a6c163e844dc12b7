import type { Clipboard, ClipboardContent } from '../clipboard.ts';

const plain = 'text/plain';
const html = 'text/html';

export class BrowserClipboard implements Clipboard {
  async read(): Promise<ClipboardContent | null> {
    const [item] = await navigator.clipboard.read();
    if (!item?.types.includes(plain)) return null;
    const text = await textOf(item, plain);
    return item.types.includes(html) ? { text, html: await textOf(item, html) } : { text };
  }

  write(content: ClipboardContent): Promise<void> {
    const forms = { [plain]: content.text, ...(content.html !== undefined && { [html]: content.html }) };
    return navigator.clipboard.write([new ClipboardItem(forms)]);
  }
}

async function textOf(item: ClipboardItem, type: string): Promise<string> {
  return (await item.getType(type)).text();
}
