/*
 * Finds screens by their file names and gives either a list of links to their views or a single
 * view. The app's start has to be done first, since screens take what they show from the services.
 * The list is also left on the window for a script to read.
 */
import Link from '@mui/material/Link';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { _appInit } from '../start/app_init.ts';
import styles from './gallery.module.css';

declare global {
  interface Window {
    /** Read by the script that takes pictures of all screens. */
    __screens?: readonly { readonly name: string; readonly view: string }[];
  }
}

/**
 * Vite turns this call into loaders by path when it builds, so the pattern has to be written out
 * here. A screen's code is loaded when its loader is called.
 */
const files = import.meta.glob<RegisteredScreen>('../../**/*.screen.tsx', { import: 'screen' });

/** `/gallery` lists all registered screens, `/gallery/NAME/VIEW` shows one by itself. */
export async function openGallery(path: string, services: Services): Promise<ReactNode> {
  await _appInit(services.get(deviceKey), services);
  // The first two parts, an empty one and "gallery", are dropped. Decoding comes after splitting,
  // so an encoded slash stays within its part.
  const [name, view] = path.split('/').slice(2).map(decodeURIComponent);
  const screens = new Map<string, RegisteredScreen>();
  for (const [file, load] of Object.entries(files)) {
    const found = /([^/]+)\.screen\.tsx$/.exec(file)?.[1] ?? file;
    if (!name || name === found) screens.set(found, await load());
  }
  // An unknown name or view ends in the message, not in an error.
  if (name && view) return (screens.get(name)?.views[view]?.() as ReactNode) ?? <p>没有这个画面</p>;

  window.__screens = [...screens].flatMap(([name, { views }]) =>
    Object.keys(views).map(view => ({ name, view })),
  );
  return <ScreenList screens={screens} />;
}

function ScreenList({ screens }: { readonly screens: ReadonlyMap<string, RegisteredScreen> }) {
  return (
    <main className={styles.list}>
      {[...screens].map(([name, { title, views }]) => (
        <section key={name}>
          <Typography variant="subtitle1" component="h2">
            {title}
          </Typography>
          {Object.keys(views).map(view => (
            <Link key={view} href={`/gallery/${name}/${encodeURIComponent(view)}`}>
              {view}
            </Link>
          ))}
        </section>
      ))}
    </main>
  );
}
