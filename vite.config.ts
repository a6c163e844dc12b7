import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** The first page runs one after the other. */
const firstModules = ['/app/main.tsx', '/start/open_window.tsx', '/start/draw_window.tsx'];

/**
 * The page itself names all that its first view needs, so that the browser fetches it side by side. It names the hashes
 * too: what was fetched without one is fetched again, since the import map asks for it.
 */
const nameFirstFiles: Plugin = {
  name: 'name-first-files',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const page = bundle['index.html'];
      const chunks = Object.values(bundle).filter(file => file.type === 'chunk');
      if (page?.type !== 'asset') throw new Error('There is no page');
      const source = String(page.source);
      const entry = chunks.find(({ fileName }) => source.includes(`src="/${fileName}"`));
      if (!entry) throw new Error('The first page has no script');
      const needed = new Set<(typeof chunks)[number]>();
      for (const name of firstModules) {
        const holding = chunks.filter(({ facadeModuleId, moduleIds }) =>
          [facadeModuleId, ...moduleIds].some(id => id?.endsWith(name)),
        );
        if (holding.length === 0) throw new Error(`The first page has no ${name}`);
        for (const file of holding) needed.add(file);
        for (const { imports } of needed) {
          for (const file of chunks) if (imports.includes(file.fileName)) needed.add(file);
        }
      }
      const styles = new Set([...needed].flatMap(file => [...(file.viteMetadata?.importedCss ?? [])]));
      needed.delete(entry);
      const links = [
        // First: nothing is drawn without them.
        ...[...styles].map(file => `<link rel="stylesheet" crossorigin href="/${file}">`),
        ...[...needed].map(
          file => `<link rel="modulepreload" crossorigin href="/${file.fileName}" ${integrityOf(file.code)}>`,
        ),
      ];
      page.source = source
        .replaceAll(/<link rel="modulepreload"[^>]*>/g, '')
        .replace(`src="/${entry.fileName}"`, text => `async ${text} ${integrityOf(entry.code)}`)
        .replace('</head>', `${links.join('')}</head>`);
    },
  },
};

const licensesFile = 'licenses.json';

/**
 * Vite lists the packages in the scripts. The names of the time zones come from one too, but as a file of our own, and
 * phones get a script of theirs.
 */
const otherPackages = [
  ['Unicode CLDR', 'cldr-dates-full', 'LICENSE'],
  ['SQLite', '@sqlite.org/sqlite-wasm', 'LICENSE.md'],
] as const;

const addOtherLicenses: Plugin = {
  name: 'add-other-licenses',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const licenses = bundle[licensesFile];
      if (licenses?.type !== 'asset') throw new Error('The licenses are missing');
      const others = otherPackages.map(([name, path, file]) => {
        const folder = `node_modules/${path}`;
        const { version, license } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'));
        return { name, version, identifier: license, text: readFileSync(`${folder}/${file}`, 'utf8') };
      });
      licenses.source = JSON.stringify([...JSON.parse(String(licenses.source)), ...others], null, 2);
    },
  },
};

function integrityOf(code: string): string {
  return `integrity="sha256-${createHash('sha256').update(code).digest('base64')}"`;
}

/** The front end: index.html and all that the window loads. */
export default defineConfig({
  plugins: [react(), nameFirstFiles, addOtherLicenses],
  publicDir: 'assets/public',
  logLevel: 'warn',
  build: {
    reportCompressedSize: false,
    license: { fileName: licensesFile },
    // The host is near: to name each file beforehand would take longer than to find it when it is asked for.
    modulePreload: { polyfill: false, resolveDependencies: () => [] },
    rolldownOptions: {
      output: {
        // One Chinese character doubles the memory that a whole script takes, and it is read more slowly.
        charset: 'ascii',
        codeSplitting: {
          // The browser reads scripts side by side, and runs one when it is read: so the first page has a few of middling
          // size, not one, nor dozens that other pages happen to share. Each holds all that its files import and that
          // none above it holds. What is fetched right after it are few files as well.
          groups: [
            { name: 'main', test: /src\/app\/main\.tsx|preload-helper/ },
            { name: 'events', test: /src\/events\/start/ },
            { name: 'logic', test: /start\/open_window/ },
            { name: 'controls', test: /start\/app_frame/ },
            { name: 'views', test: /start\/draw_window/ },
            // The small calendar beside the tray waits for no forms and pages, though these have much in common with it.
            { name: 'cards', test: /windows\/open_small_calendar/ },
            // On a slow line, the very first page would wait for the forms, of which it needs one small control.
            { name: 'welcome', test: /start\/welcome_consent_page/ },
            { name: 'cloud', test: /\/cloud\/(join|cloud|start|pull|push)/ },
            { name: 'forms', test: /editing\/open\/show_form/ },
            { name: 'pages', test: /(todo|notes|tracker)_page\.tsx/ },
            // Else each that two pages share would be a file of its own.
            { name: 'icons', test: /icons-material/, minShareCount: 2 },
          ],
        },
      },
    },
  },
});
