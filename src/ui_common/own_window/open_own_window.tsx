import type { ReactNode } from 'react';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { drawInWindow } from './draw_in_window.tsx';
import { fetchStyles } from './share_styles.tsx';

interface OwnWindowOptions {
  readonly title: string;
  /** The size of the page in the window, in pixels. */
  readonly width: number;
  readonly height: number;
}

/** Whether the browser has such windows. */
export function areOwnWindowsOffered(): boolean {
  return 'documentPictureInPicture' in window;
}

let endLast: Cancel = () => {};

/**
 * Shows a part of the app in a small window that stays above all others, also while the app is minimised. There is one at
 * a time, and it closes with the app. Only a press may open it. What is pressed there can bring the app forward by
 * `window.focus()`.
 */
export async function openOwnWindow(
  services: Services,
  content: ReactNode,
  { title, ...size }: OwnWindowOptions,
): Promise<void> {
  await fetchStyles();
  const own = await window.documentPictureInPicture.requestWindow(size);
  // The browser does not tell a window when another takes its place.
  endLast();
  endLast = drawInWindow(services, own, title, content);
}
