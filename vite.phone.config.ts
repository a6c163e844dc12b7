import { defineConfig } from 'vite';

/** What takes the host's place in a phone's browser. */
export default defineConfig({
  publicDir: false,
  logLevel: 'warn',
  base: '/phone/',
  build: {
    target: 'es2022',
    reportCompressedSize: false,
    modulePreload: false,
    rolldownOptions: {
      input: { worker: 'phone/worker/main.ts' },
      output: { entryFileNames: '[name].js', codeSplitting: false },
    },
  },
});
