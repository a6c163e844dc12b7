import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/** The front end: index.html and all that the window loads. */
export default defineConfig({
  plugins: [react()],
  publicDir: 'assets/public',
  logLevel: 'warn',
  build: {
    reportCompressedSize: false,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      // What the first page needs is fetched in one piece, not in dozens that other pages happen to share.
      output: { codeSplitting: { groups: [{ name: 'first', tags: ['$initial'] }] } },
    },
  },
});
