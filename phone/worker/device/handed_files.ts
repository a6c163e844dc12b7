import type { HostLaunches, OpenedFile } from '../../../device/launches/host_launches.ts';
import { type BrowserStore, resultOf } from '../browser_store.ts';

/** The place among the notes for calendar files that another app has handed over, until a page takes them. */
const key = 'handed';

export function keepHanded(store: BrowserStore, files: readonly OpenedFile[]): Promise<unknown> {
  return store.change('notes', async notes => {
    const waiting: readonly OpenedFile[] = (await resultOf(notes.get(key))) ?? [];
    notes.put([...waiting, ...files], key);
  });
}

export async function takeHanded(store: BrowserStore, launches: HostLaunches): Promise<void> {
  // Most starts find none, and write nothing.
  if (!(await store.read('notes', key))) return;
  const files = await store.change('notes', async notes => {
    const waiting: readonly OpenedFile[] = (await resultOf(notes.get(key))) ?? [];
    notes.delete(key);
    return waiting;
  });
  for (const file of files) launches.receive(file);
}
