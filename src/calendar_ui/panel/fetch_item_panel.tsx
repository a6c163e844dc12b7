import { firstFrame } from '../../ui_common/state/first_frame.tsx';

/** The first page shows no item yet. */
export async function fetchItemPanel() {
  await firstFrame();
  return (await import('./item_panel.tsx')).ItemPanel;
}
