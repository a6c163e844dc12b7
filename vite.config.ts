import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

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
      const [entry, views] = [
        chunks.find(({ isEntry }) => isEntry),
        chunks.find(({ name }) => name === 'views'),
      ];
      if (page?.type !== 'asset' || !entry || !views)
        throw new Error('The first page has not the files it should');
      const styles = [...(views.viteMetadata?.importedCss ?? [])];
      const needed = chunks.filter(file => file === views || views.imports.includes(file.fileName));
      const links = [
        ...needed
          .filter(file => file !== entry)
          .map(
            file =>
              `<link rel="modulepreload" crossorigin href="/${file.fileName}" ${integrityOf(file.code)}>`,
          ),
        ...styles.map(file => `<link rel="stylesheet" crossorigin href="/${file}">`),
      ];
      page.source = String(page.source)
        .replace(`src="/${entry.fileName}"`, text => `${text} ${integrityOf(entry.code)}`)
        .replace('</head>', `${links.join('')}</head>`);
    },
  },
};

const licensesFile = 'licenses.json';

/** Vite lists the packages in the scripts. The names of the time zones come from one too, but as a file of our own. */
const addDataLicenses: Plugin = {
  name: 'add-data-licenses',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const licenses = bundle[licensesFile];
      if (licenses?.type !== 'asset') throw new Error('The licenses are missing');
      const folder = 'node_modules/cldr-dates-full';
      const { version, license } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'));
      const text = readFileSync(`${folder}/LICENSE`, 'utf8');
      const names = { name: 'Unicode CLDR', version, identifier: license, text };
      licenses.source = JSON.stringify([...JSON.parse(String(licenses.source)), names], null, 2);
    },
  },
};

function integrityOf(code: string): string {
  return `integrity="sha256-${createHash('sha256').update(code).digest('base64')}"`;
}

/** The front end: index.html and all that the window loads. */
export default defineConfig({
  plugins: [react(), nameFirstFiles, addDataLicenses],
  publicDir: 'assets/public',
  logLevel: 'warn',
  build: {
    reportCompressedSize: false,
    license: { fileName: licensesFile },
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        codeSplitting: {
          // What the first page needs is fetched in two pieces, not in dozens that other pages happen to share: what
          // asks the device for the data, and the views, which run while it answers.
          groups: [
            { name: 'first', tags: ['$initial'], priority: 1 },
            { name: 'views', test: /draw_window/ },
          ],
        },
      },
    },
  },
});
