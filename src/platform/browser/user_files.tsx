import type { PickedFile, PickOptions, UserFiles } from '../files.ts';

declare global {
  interface Window {
    /** Only some browsers let the user choose the place. */
    showSaveFilePicker?: (options: { suggestedName: string }) => Promise<FileSystemFileHandle>;
  }
}

export class BrowserUserFiles implements UserFiles {
  pick({ accept = [], multiple = false }: PickOptions = {}): Promise<readonly PickedFile[]> {
    const input = document.createElement('input');
    Object.assign(input, { type: 'file', accept: accept.join(), multiple });
    return new Promise((resolve, reject) => {
      input.addEventListener('cancel', () => resolve([]));
      input.addEventListener('change', () => {
        Promise.all(Array.from(input.files ?? [], readFile)).then(resolve, reject);
      });
      input.click();
    });
  }

  async save(name: string, bytes: Uint8Array, type = ''): Promise<boolean> {
    const content = new Blob([new Uint8Array(bytes)], { type });
    let place: FileSystemFileHandle | undefined;
    try {
      place = await window.showSaveFilePicker?.({ suggestedName: name });
    } catch (error) {
      if (error instanceof DOMException && error.name === 'AbortError') return false;
      // Browsers ask only right after a click; a download needs none.
    }
    if (place) await write(place, content);
    else download(name, content);
    return true;
  }
}

async function readFile(file: File): Promise<PickedFile> {
  return { name: file.name, type: file.type, bytes: new Uint8Array(await file.arrayBuffer()) };
}

async function write(place: FileSystemFileHandle, content: Blob): Promise<void> {
  const file = await place.createWritable();
  await file.write(content);
  await file.close();
}

function download(name: string, content: Blob): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.click();
  URL.revokeObjectURL(link.href);
}
