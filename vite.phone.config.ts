import { defineConfig } from 'vite';

/** What takes the host's place in a phone's browser, or with this mode its service worker: each is one script. */
export default defineConfig(({ mode }) => {
  const name = mode === 'service_worker' ? mode : 'worker';
  return {
    publicDir: false,
    logLevel: 'warn',
    base: '/phone/',
    build: {
      target: 'es2022',
      // The other one is built beside it.
      emptyOutDir: false,
      reportCompressedSize: false,
      modulePreload: false,
      rolldownOptions: {
        input: { [name]: `phone/${name}/main.ts` },
        output: { entryFileNames: '[name].js', codeSplitting: false },
      },
    },
  };
});
