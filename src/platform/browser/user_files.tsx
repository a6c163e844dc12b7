import type { PickedFile, PickOptions, UserFiles } from '../files.ts';

export class BrowserUserFiles implements UserFiles {
  /** Only browsers of phones know `capture`. */
  readonly canTakePhotos = 'capture' in HTMLInputElement.prototype;

  pick({
    accept = [],
    multiple = false,
    fromCamera = false,
  }: PickOptions = {}): Promise<readonly PickedFile[]> {
    const input = document.createElement('input');
    if (fromCamera) input.setAttribute('capture', 'environment');
    Object.assign(input, { type: 'file', accept: accept.join(), multiple });
    return new Promise((resolve, reject) => {
      input.addEventListener('cancel', () => resolve([]));
      input.addEventListener('change', () => {
        Promise.all(Array.from(input.files ?? [], readPickedFile)).then(resolve, reject);
      });
      input.click();
    });
  }

  /**
   * Has the browser download the file. It does not tell whether the user stopped that, so the answer is always true.
   */
  async save(name: string, bytes: Uint8Array, type = ''): Promise<boolean> {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(new Blob([new Uint8Array(bytes)], { type }));
    link.download = name;
    link.click();
    // Some browsers begin the download only after the click has returned.
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
    return true;
  }
}

/** Saves files through a phone's share sheet, where the user says where a file goes. */
export class SharedUserFiles extends BrowserUserFiles {
  override async save(name: string, bytes: Uint8Array, type = ''): Promise<boolean> {
    const files = [new File([new Uint8Array(bytes)], name, { type })];
    if (matchMedia('(pointer: coarse)').matches && navigator.canShare?.({ files })) {
      try {
        await navigator.share({ files });
        return true;
      } catch (error) {
        if (error instanceof DOMException && error.name === 'AbortError') return false;
        // Browsers share some kinds of files only, and only soon after a press.
      }
    }
    return super.save(name, bytes, type);
  }
}

/** Reads a file that the page was given: chosen, dropped or pasted. */
export async function readPickedFile(file: File): Promise<PickedFile> {
  const bytes = await file.arrayBuffer().catch(() => {
    // Said in Chinese, since browsers give the reason only in English.
    throw new Error('没有权限读取，或文件刚被改动，请重新选择');
  });
  return { name: file.name, type: file.type, bytes: new Uint8Array(bytes) };
}
