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
  },
});
