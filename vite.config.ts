import { createHash } from 'node:crypto';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** The page itself names the files of the views, so that they are there by the time a script asks for them. */
const nameViews: Plugin = {
  name: 'name-views',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const page = bundle['index.html'];
      const views = Object.values(bundle).find(file => file.type === 'chunk' && file.name === 'views');
      if (page?.type !== 'asset' || views?.type !== 'chunk') throw new Error('The views are not in one file');
      // As the import map has it: the browser would fetch a file again that it has not checked for that.
      const integrity = `sha256-${createHash('sha256').update(views.code).digest('base64')}`;
      const links = [
        `<link rel="modulepreload" crossorigin href="/${views.fileName}" integrity="${integrity}">`,
        ...[...(views.viteMetadata?.importedCss ?? [])].map(
          file => `<link rel="stylesheet" crossorigin href="/${file}">`,
        ),
      ];
      page.source = String(page.source).replace('</head>', `${links.join('')}</head>`);
    },
  },
};

/** The front end: index.html and all that the window loads. */
export default defineConfig({
  plugins: [react(), nameViews],
  publicDir: 'assets/public',
  logLevel: 'warn',
  build: {
    reportCompressedSize: false,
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
