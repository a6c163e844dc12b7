import { firstFrame } from '../../ui_common/state/first_frame.tsx';

/** Fetches the panel after the first page, which shows no item yet. */
export async function fetchItemPanel() {
  await firstFrame();
  return (await import('./item_panel.tsx')).ItemPanel;
}
