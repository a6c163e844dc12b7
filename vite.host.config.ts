import { defineConfig } from 'vite';

/** The Node.js side; its packages stay in node_modules. */
export default defineConfig({
  publicDir: false,
  logLevel: 'warn',
  build: {
    ssr: 'host/main.ts',
    target: 'node20',
    sourcemap: true,
  },
});
