import { basename, join } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { OLDEST_BROWSER } from './scripts/browser.mjs';
import { buildConstants } from './scripts/build-constants.mjs';

const root = join(import.meta.dirname, 'src');
const pages = ['page/index.html', 'devices/second-display/window/second-display.html'];

/** Gives every page an address of its own name, wherever it lies in the sources. */
const flatAddresses: Plugin = {
  name: 'flat-addresses',
  configureServer(server) {
    server.middlewares.use((request, _response, next) => {
      const name = new URL(request.url ?? '/', 'http://localhost').pathname.slice(1) || 'index.html';
      const page = pages.find((path) => basename(path) === name);
      if (page) request.url = `/${page}`;
      next();
    });
  },
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.fileName.endsWith('.html')) file.fileName = basename(file.fileName);
      }
    },
  },
};

/** The pages of the register's windows. */
export default defineConfig({
  root,
  plugins: [react(), flatAddresses],
  define: buildConstants(),
  server: { port: 9000, strictPort: true },
  build: {
    outDir: join(import.meta.dirname, 'dist/pages'),
    emptyOutDir: true,
    target: `chrome${OLDEST_BROWSER}`,
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      input: pages.map((page) => join(root, page)),
      // On a slow disk whoever opens the register for the first time would read of the build's plugins.
      checks: { bundlerTimings: false },
      // In files of their own: the browser reads several at once.
      output: { codeSplitting: { groups: [{ name: 'libraries', test: /node_modules/, entriesAware: true }] } },
    },
  },
});
